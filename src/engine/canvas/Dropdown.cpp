/*
 * Opens a list of options beside a control and takes the choice back. Dropdown instantiates the
 * list on the screen's canvas; DropdownList fills it, finds room and reports a row's index, or -1
 * for a tap beside it. OnChosen then hides the list before it sets the value, so listeners find
 * the dropdown closed.
 */
#include "engine/canvas/Dropdown.h"
#include "engine/canvas/Canvas.h"

FIELDS(DropdownList, _animator, _menu, _item)
FIELDS(Dropdown, _options, _captionText, _list)

void DropdownList::Show(const std::vector<std::string>& options, int value, const Rect& beside) {
    const float GAP = 6, BORDER = 24;
    for (int i = 0; i < int(options.size()); i++) {
        Ref<Toggle> row = _item.Instantiate(&_menu->Owner());
        if (auto* text = row->Owner().GetInChildren<Text>())
            text->SetText(options[size_t(i)]);
        // Silent and before the listener is added, so that marking the current row chooses
        // nothing.
        row->SetIsOnSilently(i == value);
        row->OnValueChanged.AddListener(this, [this, i](bool) { OnChosen.Invoke(i); });
    }
    Canvas& canvas = Canvas::Screen();
    canvas.LayoutNow();
    float height = canvas.Place().Height, below = height - BORDER - (beside.Y + beside.Height + GAP),
          above = beside.Y - GAP - BORDER;
    LayoutRule& rule = _menu->Layout();
    rule.Min.x = beside.Width;
    float wanted = _menu->Measure(0).y;
    // On a screen 1000 high, a control from 700 to 750 leaves 220 below and 670 above, so a list
    // of 400 opens upwards. Where neither side is enough, the larger one is taken and the list
    // scrolls.
    bool under = wanted <= below || below >= above;
    rule.Placed = true;
    rule.At = {0, under ? 0 : 1};
    rule.Offset = {beside.X, under ? beside.Y + beside.Height + GAP : height - beside.Y + GAP};
    rule.Max.y = under ? below : above;
    if (value >= 0 && value < int(options.size()))
        _menu->ScrollToCenter(*_menu->Owner().Children()[size_t(value)]->Get<Widget>());
}

void DropdownList::Close() {
    if (!_animator || !_animator->ActiveAndEnabled())
        return Owner().Destroy();
    // The list lives on until its closing animation ends, so it stops catching taps now.
    if (auto* cover = Owner().Get<Widget>())
        cover->SetTakesHits(false);
    _animator->SetTrigger("Close");
    _animator->OnExit.AddListenerOneShot(this, [this] { Owner().Destroy(); });
}

void Dropdown::OnCreated() {
    if (!_options.empty())
        SetOptions(_options);
}

// An old value past the end moves to the last option, without an event; with no options it is 0.
void Dropdown::SetOptions(std::vector<std::string> options) {
    _options = std::move(options);
    _value = std::clamp(_value, 0, std::max(0, int(_options.size()) - 1));
    if (_captionText)
        _captionText->SetText(_options.empty() ? "" : _options[size_t(_value)]);
}

void Dropdown::Set(int value, bool tell) {
    value = std::clamp(value, 0, std::max(0, int(_options.size()) - 1));
    if (value == _value)
        return;
    _value = value;
    if (_captionText)
        _captionText->SetText(_options[size_t(value)]);
    if (tell)
        OnValueChanged.Invoke(value);
}

void Dropdown::Show() {
    Widget* widget = Owner().Get<Widget>();
    if (IsOpen() || !widget || !_list)
        return;
    _open = _list.Instantiate(&Canvas::Screen().Owner());
    _open->OnChosen.AddListener(this, &Dropdown::OnChosen);
    _open->Show(_options, _value, widget->Place());
    UpdateState();
}

void Dropdown::Hide() {
    // Emptied before Close, so IsOpen is false while the old list fades and a late tap on it is
    // ignored.
    if (auto open = std::exchange(_open, {}))
        open->Close();
    UpdateState();
}

void Dropdown::OnChosen(int option) {
    if (!IsOpen())  // it is fading out
        return;
    Hide();
    if (option >= 0)
        SetValue(option);
}

void Dropdown::OnPointerClick(const PointerEvent&) {
    if (Interactable())
        Show();
}

void Dropdown::OnDisabled() {
    Selectable::OnDisabled();
    if (IsOpen())
        Hide();
}
