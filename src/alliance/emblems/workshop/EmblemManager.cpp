/*
 * Turns the layers on the workshop's canvas into JSON files and back. Saving walks the canvas's
 * children into records; loading parses the records, has CanvasHandler make a layer for each and
 * then sets its numbers. The methods that take a file name do nothing unless it is plain, so that
 * the path can't lead out of the folder.
 */
#include "alliance/emblems/workshop/EmblemManager.h"
#include "alliance/emblems/workshop/CanvasHandler.h"
#include "alliance/emblems/workshop/EmblemStores.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/content/Content.h"

namespace fs = std::filesystem;

FIELDS(EmblemManager)

static constexpr const char* EXAMPLES = "screens/alliance/emblems/workshop/ExampleEmblemsSaves";

static bool IsPlain(const std::string& fileName) {
    // The length of 4 makes the null character at the end count as well; without it the view would
    // stop before that. "a/b" and ".." are turned away, "my.emblem" passes.
    return fileName.find_first_of(std::string_view("/\\:\0", 4)) == fileName.npos && fileName != "." && fileName != "..";
}

void EmblemManager::OnCreated() {
    manager = this;
    dirLocation = Content::FolderBesideProgram("Emblems");
    fs::create_directories(dirLocation);
    E_Prefabs.Load();
}

void EmblemManager::SaveEmblem(const std::string& fileName) const {
    if (!IsPlain(fileName))
        return;
    // Made again here, in case the folder was removed after the start. If it exists, nothing
    // happens.
    fs::create_directories(dirLocation);
    WriteFile(dirLocation / (fileName + ".json"), GenerateJson());
}

void EmblemManager::LoadEmblem(const std::string& fileName, bool isEditing, Object* canvas, bool isDemo) const {
    if (!IsPlain(fileName))
        return;
    const std::string json = ReadFile((isDemo ? Content::FolderBesideProgram() / EXAMPLES : dirLocation) / (fileName + ".json"));
    LoadFromJson(json, isEditing, canvas);
}

void EmblemManager::LoadFromJson(std::string_view json, bool isEditing, Object* canvas) const {
    const auto stores = FromJson<EmblemStores>(json);
    // Only editing replaces the drawing; otherwise the layers are added to the canvas that was
    // given.
    if (isEditing)
        CanvasHandler::manager->clearCanvas();
    // The sequence of the records decides the stacking, since each new layer goes on top. A shape
    // that the palette doesn't know is left out, and the others still load.
    for (const theStore& store : stores.Stores)
        if (ShapeLayer* layer = CanvasHandler::manager->addLayer(store.shape, isEditing, canvas)) {
            layer->SetPosition({store.positionX, store.positionY, 0});
            layer->SetScale({store.scaleX, store.scaleY, 1});
            layer->SetRotationZ(store.rotation);
            layer->SetColor(floatToColor(store.mainColorArr));
        }
}

std::string EmblemManager::GenerateJson() const {
    EmblemStores stores;
    // The children run from the lowest layer to the topmost, which is the sequence that
    // LoadFromJson needs to stack them again.
    for (Object* object : CanvasHandler::manager->Canvas().Children()) {
        const auto* layer = object->Get<ShapeLayer>();
        const Vec3 position = layer->Position(), scale = layer->Scale();
        theStore& store = stores.Stores.emplace_back();
        store.order = object->SiblingIndex();
        store.shape = object->Name();
        store.positionX = position.x, store.positionY = position.y;
        store.scaleX = scale.x, store.scaleY = scale.y;
        store.rotation = layer->RotationZ();
        store.mainColorArr = colorToFloat(layer->Color());
    }
    return ToJson(stores, ClassNames::Left);
}

void EmblemManager::deleteEmblem(const std::string& fileName) const {
    if (IsPlain(fileName))
        fs::remove(dirLocation / (fileName + ".json"));
}

std::vector<std::string> EmblemManager::FileNames() const {
    std::vector<std::string> names;
    // "star.json" is listed as "star", because saving, loading and deleting add the extension
    // themselves.
    for (auto& file : fs::directory_iterator(dirLocation))
        if (file.path().extension() == ".json")
            names.push_back(file.path().stem());
    // A directory iterator promises no order.
    std::ranges::sort(names);
    return names;
}

Color EmblemManager::floatToColor(const std::vector<float>& color) {
    // A record with fewer than four numbers, or none, becomes opaque white; numbers after the
    // fourth are ignored.
    return color.size() < 4 ? Color{1, 1, 1, 1} : Color{color[0], color[1], color[2], color[3]};
}
