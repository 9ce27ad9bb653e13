#include "engine/render/FigureAnimator.h"
#include "engine/animation/Condition.h"
#include "engine/scene/Object.h"

FIELDS(FigureAnimator, _overrides)

Figure& FigureAnimator::Body() const { return *Ref<Figure>(Owner().Get<Figure>()); }

void FigureAnimator::OnCreated() {
    for (const FigureState& state : Skeleton().States())
        if (!state.Speed.empty() && !_parameters.Contains(state.Speed))
            _parameters[state.Speed] = 1;
    if (IsAtRest())
        _state = Skeleton().Rest().Name;
    Body().OnCue.AddListener(this, [this](const std::string& cue) { OnCue.Invoke(cue); });
    Body().OnMotionEnded.AddListener(this, &FigureAnimator::Settle);
}

const Motion* FigureAnimator::MotionOf(const std::string& name) const {
    return Body().Model()->How->Find(_overrides.Get(name, name));
}

bool FigureAnimator::Holds(const FigureState& state) const {
    return Condition::Holds(state.When, [this](std::string_view name) { return _parameters.Get(std::string(name)); });
}

bool FigureAnimator::Lasts(const FigureState& state) const {
    const Motion* motion = MotionOf(state.Motion);
    return motion && (motion->Loops || motion->Hold);
}

bool FigureAnimator::MayEnter(const FigureState& state) const {
    const FigureState* current = Skeleton().FindState(_state);
    return MotionOf(state.Motion) && !(current && current < &state && (state.IsGentle || Holds(*current)));
}

void FigureAnimator::Set(const std::string& name, double value) {
    double before = _parameters.Get(name);
    Animator::Set(name, value);
    if (name == Skeleton().Rest().Steps)
        Body().TakesSteps = value != 0;
    if (value == before)
        return;
    EnterWhatBegan(name, before);
    const FigureState* current = Skeleton().FindState(_state);
    if (current && current->Mentions(name) && Lasts(*current) && !Holds(*current))
        Settle();
}

void FigureAnimator::EnterWhatBegan(const std::string& parameter, double before) {
    auto valueBefore = [&](std::string_view name) { return name == parameter ? before : _parameters.Get(std::string(name)); };
    for (const FigureState& state : Skeleton().States())
        if (state.Mentions(parameter) && Holds(state) && !Condition::Holds(state.When, valueBefore) && MayEnter(state))
            return Play(state.Name);
}

void FigureAnimator::SetTrigger(const std::string& name) {
    if (std::ranges::any_of(Skeleton().States(), [&](const FigureState& state) { return state.Mentions(name); })) {
        _parameters[name] = 1;
        EnterWhatBegan(name, 0);
        _parameters[name] = 0;
    } else if (const FigureState* current = Skeleton().FindState(_state); !current || !Holds(*current))
        Play(name);
}

void FigureAnimator::Settle() {
    auto& states = Skeleton().States();
    auto lasting = std::ranges::find_if(states, [&](const FigureState& state) { return Holds(state) && Lasts(state); });
    if (lasting == states.end())
        Play(Skeleton().Rest().Name);
    else if (lasting->Name != _state)
        Play(lasting->Name);
}

void FigureAnimator::Play(const std::string& name, std::optional<float> from) {
    const FigureState* state = Skeleton().FindState(name);
    const bool rests = name == Skeleton().Rest().Name, leaves = rests && _state != name;
    if (rests)
        Body().StopMotion();
    else if (const Motion* motion = MotionOf(state ? state->Motion : name))
        Body().Play(motion->Name, from.value_or(0));
    else
        return;
    Animator::Play(name, from);
    SetSpeed();
    if (leaves)
        OnExit.Invoke();
}

void FigureAnimator::SetSpeed() {
    const FigureState* state = Skeleton().FindState(_state);
    float speed = _speed * (state && !state->Speed.empty() ? GetFloat(state->Speed) : 1);
    (state == &Skeleton().Rest() ? Body().IdleSpeed : Body().MotionSpeed) = speed;
}

void FigureAnimator::OnFrame() {
    SetSpeed();
    Animator::OnFrame();
}
