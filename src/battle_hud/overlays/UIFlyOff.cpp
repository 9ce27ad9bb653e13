/*
 * Picks a path for a number, word or icon, then moves, scales and fades it frame by frame until
 * its time is up. Both public Show functions set the content first and then call the private one,
 * which resets the flight. OnFrame does the rest, and raises CompleteSignal at the end. The path
 * is random, or comes from a cache that all fly-offs share.
 */
#include "battle_hud/overlays/UIFlyOff.h"
#include "assets/MathUtility.h"
#include "assets/RandomUtility.h"
#include "combat/units/Unit.h"
#include "engine/base/Time.h"
#include "engine/canvas/Canvas.h"
#include "services/DebugMember.h"
#include "ui/IfThere.h"

FIELDS(UIFlyOff, _textMesh, _backingText, _image, _superEffectiveGroup, _notEffectiveGroup, _duration, _scaleOverNormalizedTime,
       _alphaOverNormalizedTime, _minMaxHorizontalVelocity, _minMaxVerticalVelocity, _spawnPositionJitterFromRadius,
       _spawnPositionJitterRadiusMultiplierX, _spawnPositionJitterRadiusMultiplierY, _deceleration, _gravity, _scaleFactor)
DEBUG_MEMBER(UIFlyOff::Debug_UseCache, DebugToggleAttribute("Debug/Use Damage Number Cache"))

using Effectiveness = StatEffect::Effectiveness;

std::vector<UIFlyOff::SourceCacheData> UIFlyOff::_cache;

void UIFlyOff::Show(const Origin& origin, Words words, bool useCache) {
    // Set before the private Show, which turns a scale of 0 or less into 1.
    _scaleFactor = words.Scale;
    IfThere::SetText(_textMesh, std::move(words.Text));
    IfThere::SetColor(_textMesh, words.Color);
    IfThere::SetText(_backingText, std::move(words.BackingText));
    ShowEffectiveness(words.Effectiveness, words.EffectivenessColor);
    Show(useCache, origin);
}

void UIFlyOff::Show(const Origin& origin, const AssetReference& sprite, const Color& color) {
    _image->SetSprite(sprite);
    _image->SetColor(color);
    ShowEffectiveness(Effectiveness::Default, color);
    Show(false, origin);
}

void UIFlyOff::ShowEffectiveness(Effectiveness effectiveness, const Color& color) {
    IfThere::Show(_superEffectiveGroup, effectiveness == Effectiveness::VeryEffective);
    IfThere::Show(_notEffectiveGroup, effectiveness == Effectiveness::LessEffective);
    IfThere::SetColor(_superEffectiveGroup, color);
    IfThere::SetColor(_notEffectiveGroup, color);
}

/// Upwards, and away on the side where it starts.
UIFlyOff::Path UIFlyOff::RandomPath() const {
    auto between = [](Vec2 range) { return RandomUtility::RandomInRange(range, Random::Cosmetic()); };
    const float angle = glm::radians(between({45, 135}));
    const Vec2 direction(std::cos(angle), std::sin(angle));
    // The range gives a speed, and the direction gives its sign: at 120 degrees the cosine is
    // -0.5, so a speed of 30 becomes -30, to the left.
    const float sideways = between(_minMaxHorizontalVelocity);
    return {direction,
            {direction.x < 0 ? -sideways : sideways, between(_minMaxVerticalVelocity)},
            between(_spawnPositionJitterFromRadius)};
}

UIFlyOff::Path UIFlyOff::CachedPath(const Origin& origin) const {
    const float KEPT_FOR = 3;  // seconds
    // Each use renews an entry, so hits at 0, 2 and 4 seconds share one path, but one at 7 finds
    // it erased and draws a new one.
    std::erase_if(_cache, [&](const SourceCacheData& known) { return Time::Now() - known.LastUseTime >= KEPT_FOR; });
    for (SourceCacheData& known : _cache)
        if (known.Source.Get() == origin.Source && known.Target.Get() == origin.Target) {
            known.LastUseTime = Time::Now();
            return known.Taken;
        }
    return _cache.emplace_back(origin.Source, origin.Target, RandomPath(), Time::Now()).Taken;
}

void UIFlyOff::Show(bool useCache, const Origin& origin) {
    if (_scaleFactor <= 0)
        _scaleFactor = 1;
    // Only a source that still exists can be a key; without one, unrelated hits on a target would
    // share a path.
    const Path path =
        useCache && Debug_UseCache && origin.Source && !origin.Source->IsDestroyed() ? CachedPath(origin) : RandomPath();
    const Vec2 stretch(_spawnPositionJitterRadiusMultiplierX, _spawnPositionJitterRadiusMultiplierY);
    // Straight up, with a jitter of 0.5, a radius of 40 and a stretch of 1, it starts 20 units
    // above the origin. With no target the radius counts as 1.
    _position = origin.Position + path.CirclePosition * stretch * path.JitterPos * (origin.Target ? origin.Target->Radius() : 1);
    _velocity = path.Velocity;
    _startTime = Time::Now();
    _endTime = _startTime + _duration;
    _isAlive = true;
    // Hidden until OnFrame has placed it, or it would show for a moment with its previous motion.
    CanvasGroup().SetAlpha(0);
}

void UIFlyOff::OnFrame() {
    const float now = Time::Now(), delta = Time::Delta();
    if (!_isAlive || now <= _startTime)
        return;
    // Started at 10 with a duration of 2, it gives 0.25 at 10.5. A duration of 0 gives 1 at once,
    // with no division by zero.
    const float share = now >= _endTime ? 1 : (now - _startTime) / (_endTime - _startTime);
    // Braking comes before gravity, so it doesn't eat into what gravity adds in this frame.
    _velocity = MathUtility::MoveTowards(_velocity, Vec2(0), _deceleration * delta);
    _velocity.y += _gravity * delta;
    _position += _velocity * delta;

    // As a motion, which costs no layout, and no new letters for each size.
    const Vec2 middle = Canvas::Screen().Place().Center();
    // The widget stands in the middle and its motion counts downwards, while positions count up
    // from the lower left. With the middle at (960, 540), (1000, 600) becomes (40, -60).
    CanvasGroup().SetMotion(1, _scaleOverNormalizedTime.Evaluate(share) * _scaleFactor, (_position - middle) * Vec2(1, -1));
    CanvasGroup().SetAlpha(_alphaOverNormalizedTime.Evaluate(share));
    if (share < 1)
        return;
    // Cleared before the signal, so that a listener may call Show again without having it undone.
    _isAlive = false;
    CompleteSignal.Invoke(this);
}
