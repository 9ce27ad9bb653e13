#pragma once
#include "engine/scene/Pattern.h"
#include "meta/yard/UnitNametagPlumbob.h"
#include "ui/Panel.h"

class Camera;
class TemplatePoolManager;

/// Keeps name tags with their units, each above those of others before it. They outlast its closing.
class NametagPanel : public Panel {
    OBJECT(NametagPanel, Panel)
public:
    /// `Combat` shows the level too; `GachaShop` is larger and lies at the feet.
    enum class NametagType { Normal, Combat, GachaShop };

    void Init() override;

    /// The live one.
    void SetCamera();
    void SetCamera(::Camera* camera);
    ::Camera* Camera() const;
    void ShowAll(bool enable) { _content->SetActive(enable); }

    /// Without a unit it stays with `altSource`, and its text is the caller's business.
    UnitNametagPlumbob* SpawnNametag(Unit* source, NametagType type, Object* altSource = nullptr,
                                     const std::optional<std::string>& overrideLabel = {});
    void RemoveNameTag(const Unit* unit);
    void ClearAll();
    int ActiveNameTagCount() const { return int(_activeNameTags.size()); }

protected:
    void OnOpen() override;
    void OnClose() override;
    void OnLateFrame() override;

private:
    struct NametagData {
        Ref<UnitNametagPlumbob> NameTag;
        Ref<Unit> Anchor;
        Ref<Object> AltAnchor;
        bool AnchorToBottom = false;
        Vec2 Place{0};           // of its anchor, on the canvas
        float Distance = 0;      // from the camera
        float Lift = 0, Up = 0;  // how far above its place it has to be, and is
        bool IsUnderHud = false;
    };
    void UpdatePosition(NametagData& data) const;
    void KeepApart();
    void HideUnderHud();
    void KillNametag(const NametagData& data) const;

    TemplateOf<UnitNametagPlumbob> _nametagTemplate, _gachaNametagTemplate;
    Ref<Object> _content;

    TemplatePoolManager* _poolManager = nullptr;
    std::vector<NametagData> _activeNameTags;
    size_t _lookedAt = 0;  // of them, last
    Ref<::Camera> _camera;
};
