/*
 * Fills a row of the workshop's file list: a click puts its name into the editor's input field,
 * the delete button removes the file and the row, and the preview shows the emblem.
 */
#include "alliance/emblems/workshop/FileList.h"
#include "alliance/emblems/workshop/EmblemEditor.h"
#include "alliance/emblems/workshop/EmblemManager.h"
#include "engine/base/Log.h"

FIELDS(FileList, preview, fileName, _delete)

void FileList::OnStarted() {
    std::string missing;
    for (auto [isThere, name] :
         {std::pair(bool(preview), "preview, "), std::pair(bool(fileName), "fileName, "), std::pair(bool(_delete), "delete")})
        missing += isThere ? "" : name;
    // If one part is missing, nothing is wired and no preview is loaded.
    if (!missing.empty())
        return Log::Warn("Crestwright: The following have not been assigned in the inspector for the FileList Component, ( {0} )",
                         missing);
    fileName->SetPlainText(Name);
    OnClick.AddListener([this] { EmblemEditor::manager->fileNameInput->SetText(Name); });
    _delete->OnClick.AddListener([this] {
        EmblemManager::manager->deleteEmblem(Name);
        Owner().Destroy();
    });
    // Without editing, the layers go onto the preview alone and the drawing stays as it is.
    EmblemManager::manager->LoadEmblem(Name, false, &preview->Owner(), false);
}
