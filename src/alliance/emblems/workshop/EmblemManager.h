#pragma once
#include "alliance/emblems/ShapePalette.h"
#include <filesystem>

/// Emblems as files, for who makes content: one for each in the folder "Emblems" beside the program. A name that isn't a plain
/// one is passed over.
class EmblemManager : public Component {
    OBJECT(EmblemManager, Component)
public:
    static inline Ref<EmblemManager> manager;

    ShapePalette E_Prefabs;

    void SaveEmblem(const std::string& fileName) const;
    /// `isEditing`: in the place of what is being drawn, with a row for each layer. `isDemo`: one of the examples.
    void LoadEmblem(const std::string& fileName, bool isEditing, Object* canvas, bool isDemo) const;
    void LoadFromJson(std::string_view json, bool isEditing, Object* canvas) const;
    std::string GenerateJson() const;
    void deleteEmblem(const std::string& fileName) const;
    /// The names of all that are saved.
    std::vector<std::string> FileNames() const;

    static std::vector<float> colorToFloat(const Color& color) { return {color.r, color.g, color.b, color.a}; }
    static Color floatToColor(const std::vector<float>& color);

protected:
    void OnCreated() override;

private:
    std::filesystem::path dirLocation;
};
