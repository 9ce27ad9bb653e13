/*
 * Brings elements in and lets them go as their conditions begin and cease to hold. Changes of
 * parameters, triggers and state lead to Apply, which notes what is wanted and calls Advance(0);
 * OnFrame then advances for as long as something moves. An element's _share runs from 0 to 1, and
 * one with a condition is switched off when it is back at 0. Once all is still, TellEnd resets the
 * triggers and ends a closing.
 */
#include "engine/animation/Animator.h"
#include "engine/animation/Condition.h"
#include "engine/base/Time.h"
#include "engine/scene/Pattern.h"

FIELDS(Animated, _when)
FIELDS(Animator, _animated, _speed, _goesByGameTime, _state)

static const float CLOSES_FASTER = 1.6f;

/// The field `_animator` of one of the object's classes, or nothing.
static RefBase* AnimatorField(const Object& object) {
    RefBase* link = nullptr;
    for (Component* component : object.Components()) {
        const Field* field = AllFields(component->ClassOf()).Find("_animator");
        // The component's class isn't known here, so the field is reached by its offset; only a
        // Link may be read as a RefBase. If several components have the field, the last one
        // counts.
        if (field && field->type->kind == Kind::Link)
            link = reinterpret_cast<RefBase*>(reinterpret_cast<char*>(component) + field->offset);
    }
    return link;
}

// Exists for its side effect: initialising it registers Distribute before any template can be
// finished by it.
const bool Animator::_registered = (Templates::AddFinisher(Distribute), true);

void Animator::Distribute(Object& tree) {
    for (Animated* element : tree.GetAllInChildren<Animated>(true)) {
        Object* owner = &element->Owner();
        // The element's own object counts only by its field, those above it also by an Animator
        // they already have. If none fits, the topmost object gets the animator.
        for (bool found = AnimatorField(*owner); !found && owner->Parent();) {
            owner = owner->Parent();
            found = AnimatorField(*owner) || owner->Get<Animator>();
        }
        auto* animator = owner->GetOrAdd<Animator>();
        if (RefBase* field = AnimatorField(*owner))
            field->Set(animator);
        animator->_animated.emplace_back(element);
        animator->_goesByGameTime = element->GoesByGameTime();
        if (!element->_when.empty())
            element->SetActive(false);
    }
}

bool Animator::IsWanted(const Animated& element) const {
    // The current state reads as a parameter of value 1, so a condition may name either. While
    // closing, nothing is wanted, not even elements without a condition.
    auto valueOf = [this](std::string_view name) { return name == _state ? 1 : _parameters.Get(std::string(name)); };
    return !_closing && (element._when.empty() || Condition::Holds(element._when, valueOf));
}

bool Animator::BelongsToState(const Animated& element) const {
    // In a state, an element must both name it and be wanted; without one, the elements that have
    // no condition count.
    return _state.empty() ? element._when.empty() : Condition::Mentions(element._when, _state) && IsWanted(element);
}

/// A loop plays by itself.
ClipPlayer* Animator::ClipOf(const Animated& element) {
    auto* player = element.Owner().Get<ClipPlayer>();
    return player && !player->Played().Loops ? player : nullptr;
}

void Animator::Seek(Animated& element, float share) {
    element._share = share;
    element._waited = 0;
    element._begun = false;
    if (ClipPlayer* player = ClipOf(element))
        player->Sample(share * player->Length());
}

void Animator::OnEnabled() { Restart(); }

void Animator::Restart() {
    // Drops a closing under way, so an object that is enabled again comes in from the start.
    _closing = false;
    for (const Ref<Animated>& element : _animated)
        if (element)
            Seek(*element, 0);
    Apply();
}

/// Elements that are wanted are switched on at once, the others when they have gone.
void Animator::Apply() {
    for (const Ref<Animated>& element : _animated) {
        if (!element)
            continue;
        element->_wanted = IsWanted(*element);
        if (element->_wanted && !element->_when.empty())
            element->SetActive(true);
    }
    // Shows the outcome with no time passing, and sets _moving so that OnFrame carries on.
    Advance(0);
}

void Animator::Set(const std::string& name, double value) {
    if (std::exchange(_parameters[name], value) != value)
        Apply();
}

void Animator::SetTrigger(const std::string& name) {
    if (name == "Close")
        _closing = true;
    else {
        _parameters[name] = 1;
        _triggers.push_back(name);
    }
    Apply();
}

void Animator::ResetTrigger(const std::string& name) {
    std::erase(_triggers, name);
    SetBool(name, false);
}

void Animator::ResetTriggers() {
    // The list is emptied first, because SetBool may lead to cue listeners that set new triggers.
    for (const std::string& trigger : std::exchange(_triggers, {}))
        SetBool(trigger, false);
}

void Animator::Play(const std::string& state, std::optional<float> from) {
    // The state must change before BelongsToState is asked below. Playing the current state again
    // raises no OnEnter.
    bool entered = std::exchange(_state, state) != state;
    for (const Ref<Animated>& element : _animated)
        if (element && from && BelongsToState(*element))
            Seek(*element, std::clamp(*from, 0.f, 1.f));
    Apply();
    if (entered)
        OnEnter.Invoke(state);
}

float Animator::NormalizedTime() const {
    // The element furthest behind decides, so 1 means that all have arrived, or that there are
    // none.
    float least = 1;
    for (const Ref<Animated>& element : _animated)
        if (element && BelongsToState(*element))
            least = std::min(least, element->_share);
    return least;
}

/// What is left of these seconds for moving.
float Animator::AfterDelay(Animated& element, float seconds) {
    if (!element._wanted)
        element._waited = 0;
    if (!element._wanted || element._share > 0 || seconds <= 0)
        return seconds;
    // With a delay of 0.3 and steps of 0.2, the first step leaves 0 for moving and the second 0.1.
    // Once the share is above 0, the delay no longer counts.
    element._waited += seconds;
    return std::clamp(element._waited - element.Delay(), 0.f, seconds);
}

void Animator::AdvanceMotion(Animated& element, float seconds) {
    // A motion of 0.8 seconds takes 0.5 to go back, being 1.6 times as fast. Without a motion time
    // the share jumps to its end.
    if (float time = element.MotionTime(); time > 0)
        element._share = std::clamp(element._share + seconds / time * (element._wanted ? 1 : -CLOSES_FASTER), 0.f, 1.f);
    else
        element._share = element._wanted;
    element.ShowMotion(element._share);
}

std::vector<std::string> Animator::AdvanceClip(Animated& element, ClipPlayer& player, float seconds) {
    // A clip isn't played backwards: it returns to its start at once, and the share of 0 lets
    // Advance switch the element off in the same pass.
    if (!element._wanted)
        Seek(element, 0);
    if (!element._wanted || seconds == 0)
        return {};
    Timing::Step step = player.Played().Advance(player.Position(), seconds, !std::exchange(element._begun, true));
    player.Sample(step.Time);
    element._share = player.NormalizedTime();
    return std::move(step.Cues);
}

/// Cues are raised last: their listeners may change anything.
void Animator::Advance(float seconds) {
    std::vector<std::string> cues;
    bool moving = false;
    for (const Ref<Animated>& element : _animated) {
        if (!element)
            continue;
        const float step = AfterDelay(*element, seconds);
        if (ClipPlayer* player = ClipOf(*element))
            std::ranges::move(AdvanceClip(*element, *player, step), std::back_inserter(cues));
        else
            AdvanceMotion(*element, step);
        if (element->_share != (element->_wanted ? 1.f : 0.f))
            moving = true;
        else if (!element->_wanted && !element->_when.empty())
            element->SetActive(false);
    }
    // Set before the cues, since a listener may call Play or Set, and the Advance within must have
    // the last word on _moving.
    _moving = moving;
    for (const std::string& cue : cues)
        OnCue.Invoke(cue);
}

void Animator::Finish() {
    // One step of 1000 seconds stands for the end; the shares of motions are clamped to 0 or 1.
    if (_moving)
        Advance(1000);
    TellEnd();
}

bool Animator::IsClosing(const Object& object) {
    for (const Object* at = &object; at; at = at->Parent())
        if (const auto* animator = at->Get<Animator>(); animator && animator->_closing)
            return true;
    return false;
}

void Animator::OnFrame() {
    if (_moving)
        Advance((_goesByGameTime ? Time::Delta() : Time::UnscaledDelta()) * _speed);
    OnAnimated.Invoke();
    TellEnd();
}

void Animator::TellEnd() {
    if (_moving)
        return;
    // Triggers go while _closing still stands, so resetting them can't bring an element back. The
    // flag is cleared before OnExit, which is thus raised once for a closing.
    ResetTriggers();
    if (std::exchange(_closing, false))
        OnExit.Invoke();
}
