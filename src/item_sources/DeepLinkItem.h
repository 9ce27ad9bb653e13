#pragma once
#include "engine/canvas/Controls.h"

/// A row that names one source of an item, and leads there.
class DeepLinkItem : public Component {
    OBJECT(DeepLinkItem, Component)
public:
    static constexpr int LAST = 99;

    virtual int SortOrder() const = 0;
    /// Rows of mixed kinds may compare in a circle: only a stable sort bears that.
    virtual std::partial_ordering CompareTo(const DeepLinkItem& other) const { return SortOrder() <=> other.SortOrder(); }

protected:
    void OnCreated() override;
    virtual void OnGoButton() = 0;
    /// Leaves whatever is open for where this leads.
    static void Follow(const Action& way);
    static bool IsAtHome();

    Ref<Button> _goButton;

private:
    static void CloseAllOpenPanels();
};
