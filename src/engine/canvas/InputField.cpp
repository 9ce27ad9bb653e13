#include "engine/canvas/InputField.h"
#include "engine/base/Sign.h"
#include "engine/canvas/Canvas.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/scene/Pattern.h"

FIELDS(InputField, _placeholder, _characterLimit, _multiLine, _interactable, _selectAllOnFocus, _selectionColor)

static const char* const HARD_SPACE = "\u00A0";  // has its width at the end of a line too

static Ref<InputField> LastFocused;

static size_t After(std::string_view text, size_t at) {
    while (++at < text.size() && Sign::Continues(text[at])) {}
    return std::min(at, text.size());
}
static size_t Before(std::string_view text, size_t at) {
    while (at > 0 && Sign::Continues(text[--at])) {}
    return at;
}

void InputField::SetPlaceholder(std::string text) {
    _placeholder = std::move(text);
    Show();
}

void InputField::SetInteractable(bool interactable) {
    _interactable = interactable;
    if (!interactable)
        EndEdit();
    SetState(!interactable ? WidgetState::Disabled : _focused ? WidgetState::Selected : WidgetState::Normal);
}

void InputField::OnEnabled() {
    Text::OnEnabled();
    if (State() == WidgetState::Normal || !Templates::IsPreview())  // else a picture of that state
        SetInteractable(_interactable);
    Show();
}

InputField* InputField::Focused() { return LastFocused && LastFocused->_focused ? LastFocused.Get() : nullptr; }

void InputField::Focus() {
    if (_focused || !_interactable || !ActiveAndEnabled())
        return;
    if (InputField* other = Focused()) {
        other->EndEdit();
        if (Focused() || !_interactable || !ActiveAndEnabled())  // its listeners decided otherwise
            return;
    }
    LastFocused = this;
    _focused = true;
    MoveCaret(_text.size());
    SetAllSelected(_selectAllOnFocus);
    SetState(WidgetState::Selected);
    Show();
}

void InputField::SetAllSelected(bool selected) {
    _allSelected = selected && _focused && !_text.empty();
    PaintChanged();
}

void InputField::MoveCaret(size_t to) {
    _caret = to;
    _caretSince = Time::Unscaled();
    SetAllSelected(false);
}

void InputField::OnDisabled() {
    Text::OnDisabled();
    EndEdit();
}

void InputField::EndEdit() {
    if (!std::exchange(_focused, false))
        return;
    Input::StopText();
    SetAllSelected(false);
    SetState(_interactable ? WidgetState::Normal : WidgetState::Disabled);
    _scrolled = {0, 0};
    Show();
    OnEndEdit.Invoke(_text);
}

void InputField::Change(std::string text, size_t caret, bool tell) {
    std::string kept;
    int count = 0;
    for (size_t at = 0, next; at < text.size() && (_characterLimit <= 0 || count < _characterLimit); at = next) {
        next = After(text, at);
        if (uint8_t(text[at]) < 0x20 && !(text[at] == '\n' && _multiLine))
            continue;
        kept.append(text, at, next - at);
        count++;
    }
    MoveCaret(std::min(caret, kept.size()));
    if (kept == _text)
        return;
    _text = std::move(kept);
    Show();
    if (tell)
        OnValueChanged.Invoke(_text);
}

void InputField::Insert(std::string_view text) {
    if (text.empty())
        return;
    if (_allSelected)
        return Change(std::string(text), std::string::npos, true);
    // What stands after the caret isn't pushed out by what is new.
    std::string fits(text);
    if (_characterLimit > 0) {
        for (int room = std::max(0, _characterLimit - int(Sign::Count(_text))); int(Sign::Count(fits)) > room;)
            fits.resize(Before(fits, fits.size()));
    }
    std::string all = _text;
    all.insert(_caret, fits);
    Change(std::move(all), _caret + fits.size(), true);
}

/// What is selected, or else what lies between these places.
void InputField::Remove(size_t from, size_t to) {
    Change(_allSelected ? std::string() : std::string(_text).erase(from, to - from), from, true);
}

void InputField::Take(const Stroke& stroke) {
    if (!stroke.Text.empty())
        return Insert(stroke.Text);
    switch (stroke.Code) {
    case Key::Backspace: Remove(Before(_text, _caret), _caret); break;
    case Key::Delete: Remove(_caret, After(_text, _caret)); break;
    case Key::LeftArrow: MoveCaret(_allSelected ? 0 : Before(_text, _caret)); break;
    case Key::RightArrow: MoveCaret(_allSelected ? _text.size() : After(_text, _caret)); break;
    case Key::Home: MoveCaret(0); break;
    case Key::End: MoveCaret(_text.size()); break;
    case Key::A:
        if (stroke.Control)
            SelectAll();
        break;
    case Key::C:
        if (stroke.Control)
            Device::SetClipboard(_text);
        break;
    case Key::V:
        if (stroke.Control)
            Insert(Device::Clipboard());
        break;
    case Key::Return:
        if (_multiLine)
            Insert("\n");
        else {
            Ref<InputField> self = this;
            OnSubmit.Invoke(_text);
            if (self)
                EndEdit();
        }
        break;
    case Key::Escape: EndEdit(); break;
    default: break;
    }
}

bool InputField::TappedElsewhere() const {
    for (const Touch& touch : Input::Touches())
        if (touch.Phase == TouchPhase::Began) {
            Widget* hit = Canvas::Screen().WidgetAt(touch.Position);
            return !hit || !hit->Owner().IsInside(Owner());
        }
    return false;
}

void InputField::OnFrame() {
    const double BLINKS = 0.55;
    if (!_focused)
        return;
    if (TappedElsewhere())
        return EndEdit();
    if (_allSelected && !Input::Composition().empty())
        Remove(0, 0);
    for (const Stroke& stroke : std::vector<Stroke>(Input::Strokes()))
        if (_focused)
            Take(stroke);
    if (!_focused)
        return;
    Show();
    if (bool shown = std::fmod(Time::Unscaled() - _caretSince, 2 * BLINKS) < BLINKS && !_allSelected; shown != _caretShown) {
        _caretShown = shown;
        PaintChanged();
    }
    Canvas& canvas = Canvas::Screen();
    CaretPlace caret = PlaceOf(_caret);
    Vec2 corner = Corner();
    Input::StartText(Vec2(corner.x + caret.X, corner.y + caret.Top) * canvas.PixelsPerUnit(),
                     Vec2(2, caret.Height) * canvas.PixelsPerUnit());
}

void InputField::OnPointerClick(const PointerEvent& event) {
    bool hadFocus = _focused;
    Focus();
    if (!_focused || _text.empty() || (_allSelected && !hadFocus))
        return;
    Vec2 corner = Corner(), at = Canvas::Screen().ToUnits(event.Pixel) - corner;
    size_t from = 0, to = _text.size();  // the last place that doesn't lie behind the finger
    while (from < to) {
        size_t middle = from + (to - from + 1) / 2;
        while (middle < to && Sign::Continues(_text[middle]))
            middle++;
        CaretPlace place = PlaceOf(middle), before = PlaceOf(Before(_text, middle));
        bool sameLine = before.Top == place.Top;
        bool behind =
            place.Top > at.y || (at.y < place.Top + place.Height && (sameLine ? (before.X + place.X) / 2 : place.X) > at.x);
        if (behind)
            to = Before(_text, middle);
        else
            from = middle;
    }
    MoveCaret(from);
}

std::string InputField::Shown(std::string_view text) const {
    std::string shown;
    size_t words = _multiLine ? text.find_last_not_of(' ') + 1 : 0;
    for (size_t i = 0; i < text.size(); i++)
        if (text[i] == ' ' && i >= words)
            shown += HARD_SPACE;
        else
            shown += text[i];
    return shown;
}

/// The text, or what stands for it. What an input method is putting together stands at the caret.
void InputField::Show() {
    std::vector<TextStretch> stretches;
    if (_focused && !Input::Composition().empty()) {
        TextMark underlined;
        underlined.Underlined = true;
        stretches = {
            {Shown(_text.substr(0, _caret)), {}}, {Shown(Input::Composition()), underlined}, {Shown(_text.substr(_caret)), {}}};
    } else if (_text.empty() && !_focused)
        stretches = {{_placeholder, {}}};
    else
        stretches = {{Shown(_text), {}}};
    bool same = std::equal(stretches.begin(), stretches.end(), _stretches.begin(), _stretches.end(),
                           [](const TextStretch& a, const TextStretch& b) { return a.Text == b.Text && a.Mark == b.Mark; });
    if (same)
        return;
    _stretches = std::move(stretches);
    _brokenFor = -1;
    _wraps = _multiLine;
    LayoutChanged();
}

InputField::CaretPlace InputField::PlaceOf(size_t at) const {
    std::string before = Shown(std::string_view(_text).substr(0, at));
    if (_focused && at == _caret)
        before += Shown(Input::Composition());
    TextLayout layout;
    layout.Set({{before, {}}}, _type, _multiLine ? _shownWidth : 0);
    const TextLayout::Line& line = layout.Lines().back();
    return {line.Width, line.Top, line.Height};
}

Vec2 InputField::MeasureContent(float width) {
    const TextLayout& broken = Broken(width);
    return {broken.Width(), std::max(broken.Height(), _type.Size * _type.Line)};
}

/// Where the text begins on the canvas, moved so that the caret can be seen.
Vec2 InputField::Corner() {
    Rect inner = Inner(Place());
    _shownWidth = inner.Width;
    const TextLayout& broken = Broken(inner.Width);
    Vec2 room(inner.Width, inner.Height), whole(broken.Width(), broken.Height());
    if (_focused) {
        CaretPlace caret = PlaceOf(_caret);
        _scrolled.x = std::clamp(_scrolled.x, caret.X - room.x, caret.X);
        _scrolled.y =
            std::clamp(_scrolled.y, caret.Top + caret.Height - room.y, std::max(caret.Top, caret.Top + caret.Height - room.y));
    }
    _scrolled = glm::clamp(_scrolled, Vec2(0, 0), glm::max(whole - room, Vec2(0, 0)));
    return Vec2(inner.X, inner.Y + (_multiLine ? 0 : (inner.Height - whole.y) / 2)) - _scrolled;
}

void InputField::PaintContent(Painter& painter) {
    const float PALE = 0.55f, CARET = 3;
    Rect inner = Inner(Place()), clip = painter.Clip;
    Vec2 corner = Corner();
    painter.Clip = Overlap(clip, painter.Covered(inner.Inside(-CARET, 0, -CARET, 0)));
    float alpha = painter.Alpha;
    if (_text.empty() && !_focused)
        painter.Alpha *= PALE;
    const TextLayout& broken = Broken(inner.Width);
    if (_allSelected)
        for (const TextLayout::Line& line : broken.Lines()) {
            float middle = corner.y + line.Top + line.Height / 2;
            painter.Line({corner.x - CARET, middle}, {corner.x + line.Width + CARET, middle}, line.Height, _selectionColor);
        }
    painter.Text(corner, broken, _type, Inks(), inner.Width, 0);
    painter.Alpha = alpha;
    if (_focused && _caretShown) {
        CaretPlace caret = PlaceOf(_caret);
        float x = corner.x + caret.X, top = corner.y + caret.Top + caret.Height * 0.12f;
        painter.Line({x, top}, {x, top + caret.Height * 0.76f}, CARET, CurrentInk().Top);
    }
    painter.Clip = clip;
}
