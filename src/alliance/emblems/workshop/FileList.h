#pragma once
#include "ui/controls/QLVButton.h"

/// A file in the workshop's list.
class FileList : public QLVButton {
    OBJECT(FileList, QLVButton)
public:
    std::string Name;
    Optional<Widget> preview;
    Optional<Text> fileName;
    Optional<QLVButton> _delete;

protected:
    void OnStarted() override;
};
