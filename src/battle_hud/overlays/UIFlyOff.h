#pragma once
#include "assets/IPoolable.h"
#include "combat/effects/StatEffect.h"
#include "engine/base/Curve.h"
#include "engine/canvas/Controls.h"

/// A number, a word or an icon that leaps from a unit and fades. It goes by the game's time, and stands `at="center"` of
/// something as large as the canvas.
class UIFlyOff : public Component, public IPoolable {
    OBJECT(UIFlyOff, Component)
public:
    /// Who did it, perhaps nobody, to whom, and where that is: in canvas units from the lower left corner.
    struct Origin {
        Unit* Source;
        Unit* Target;
        Vec2 Position;
    };
    struct Words {
        std::string Text;
        ::Color Color;
        float Scale = 1;
        std::string BackingText;
        StatEffect::Effectiveness Effectiveness = StatEffect::Effectiveness::Default;
        ::Color EffectivenessColor;
    };

    Signal<UIFlyOff*> CompleteSignal;

    static inline bool Debug_UseCache = true;

    /// With `useCache`, what one source does to one target in quick succession takes one path.
    void Show(const Origin& origin, Words words, bool useCache);
    void Show(const Origin& origin, const AssetReference& sprite, const Color& color);
    /// Ends the flight, and tells nobody.
    void Cancel() { _isAlive = false; }
    bool IsAlive() const { return _isAlive; }
    Vec2 LocalPosition() const { return _position; }

    void OnRetrievedFromPool() override { CanvasGroup().SetAlpha(1); }
    void OnReleasedToPool() override { CanvasGroup().SetAlpha(0); }

protected:
    void OnFrame() override;

private:
    struct Path {
        Vec2 CirclePosition, Velocity;
        float JitterPos;
    };
    struct SourceCacheData {
        Ref<Unit> Source, Target;
        Path Taken;
        float LastUseTime;
    };

    Widget& CanvasGroup() const { return *Owner().Get<Widget>(); }
    void ShowEffectiveness(StatEffect::Effectiveness effectiveness, const Color& color);
    void Show(bool useCache, const Origin& origin);
    Path RandomPath() const;
    Path CachedPath(const Origin& origin) const;

    Optional<Text> _textMesh, _backingText;
    Optional<Image> _image;
    Optional<Widget> _superEffectiveGroup, _notEffectiveGroup;
    float _duration = 0;  // seconds
    Curve _scaleOverNormalizedTime, _alphaOverNormalizedTime;
    Vec2 _minMaxHorizontalVelocity{0, 0}, _minMaxVerticalVelocity{0, 0};  // canvas units a second
    Vec2 _spawnPositionJitterFromRadius{0, 1};                            // times the target's radius
    float _spawnPositionJitterRadiusMultiplierX = 1, _spawnPositionJitterRadiusMultiplierY = 1;
    float _deceleration = 0, _gravity = 0;
    float _scaleFactor = 1;

    float _startTime = 0, _endTime = 0;
    bool _isAlive = false;
    Vec2 _position{0, 0}, _velocity{0, 0};
    static std::vector<SourceCacheData> _cache;
};
