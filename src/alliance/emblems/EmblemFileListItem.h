#pragma once
#include "alliance/emblems/Emblem.h"
#include "ui/controls/QLVButton.h"

/// One of the emblems that the player has saved.
class EmblemFileListItem : public QLVButton {
    OBJECT(EmblemFileListItem, QLVButton)
public:
    Ref<Emblem> preview;
    Ref<Text> fileName;
    Ref<QLVButton> _delete;
};
