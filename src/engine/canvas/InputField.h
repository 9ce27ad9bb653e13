#pragma once
#include "engine/base/Signal.h"
#include "engine/canvas/Pointer.h"
#include "engine/canvas/Text.h"

/// A text that the player writes. A tap gives it the focus; a tap elsewhere, or the enter key, takes it away.
class InputField : public Text, public PointerTarget {
    OBJECT(InputField, Text)
public:
    /// Shown while there is nothing else.
    std::string _placeholder;
    int _characterLimit = 0;  // 0 for none
    bool _multiLine = false, _interactable = true;
    /// For a field that comes with a proposal: the first letter takes its place.
    bool _selectAllOnFocus = false;
    Color _selectionColor{1, 1, 1, 0.3f};

    /// With the whole text. An end by the enter key is a submit first.
    Event<std::string> OnValueChanged, OnSubmit, OnEndEdit;

    /// What doesn't fit into the limit is left out.
    void SetText(std::string text) { Change(std::move(text), std::string::npos, true); }
    void SetTextSilently(std::string text) { Change(std::move(text), std::string::npos, false); }
    void SetPlaceholder(std::string text);
    bool Interactable() const { return _interactable; }
    void SetInteractable(bool interactable);

    /// The one field that takes the keys, or nothing.
    static InputField* Focused();
    void Focus();
    void EndEdit();
    /// Of a field that has the focus. It ends with the next change, move of the caret or tap.
    void SelectAll() { SetAllSelected(true); }

    void OnPointerClick(const PointerEvent& event) override;

protected:
    Vec2 MeasureContent(float width) override;
    void PaintContent(Painter& painter) override;
    bool Draws() const override { return true; }
    bool Shrinks() const override { return false; }
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    struct CaretPlace {
        float X = 0, Top = 0, Height = 0;
    };
    void Change(std::string text, size_t caret, bool tell);
    void Insert(std::string_view text);
    void Remove(size_t from, size_t to);
    void MoveCaret(size_t to);
    void SetAllSelected(bool selected);
    void Take(const struct Stroke& stroke);
    void Show();
    bool TappedElsewhere() const;
    std::string Shown(std::string_view text) const;
    /// Where a letter before this place of the text would end.
    CaretPlace PlaceOf(size_t at) const;
    Vec2 Corner();

    size_t _caret = 0;  // in bytes, always between two characters
    Vec2 _scrolled{0, 0};
    float _shownWidth = 0;
    bool _focused = false, _caretShown = false, _allSelected = false;
    double _caretSince = 0;
};
