#include "engine/render/SceneMesh.h"
#include "engine/scene/Object.h"

FIELDS(SceneMesh)

void SceneMesh::OnCloned(const Component& from) {
    Renderer::OnCloned(from);
    _model = static_cast<const SceneMesh&>(from)._model;
}

Bounds SceneMesh::WorldBounds() const {
    if (!_model)
        return {Owner().Position(), Owner().Position()};
    return Bounds::Of(_model->Mesh()->Low, _model->Mesh()->High, Owner().World());
}

void SceneMesh::Draw(WorldPicture& picture) {
    if (!_model)
        return;
    const size_t LARGE = 1000 * 3;
    WorldItem& item = picture.Items.emplace_back();
    item.Mesh = _model->Mesh().get();
    item.Place = Owner().World();
    FillLook(item);
    const bool isStill = std::exchange(_lastPlace, item.Place) == item.Place;
    item.IsScenery = _model->Around || (isStill && item.Mesh->SolidIndices > LARGE);
    if (_model->Around)
        picture.Around = *_model->Around;
}
