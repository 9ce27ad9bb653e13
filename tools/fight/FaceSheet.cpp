/*
 * Draws portraits as a sheet of faces, a row for each unit and a column for each expression.
 * DrawFaces goes through the stills of the portrait templates, finds the units whose icon is that
 * still, and has FacesOn build the scene and photograph it once at rest and once after each emote.
 * It needs records, templates and a working renderer, so a Fight must have started the services
 * before.
 */
#include "tools/fight/FaceSheet.h"
#include "combat/units/Unit.h"
#include "combat/visuals/UnitMaterialController.h"
#include "engine/base/Files.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Robot.h"
#include "engine/content/Content.h"
#include "engine/scene/Pattern.h"
#include "model/characters/CharacterClassData.h"
#include "model/data/Records.h"
#include "model/units/UnitData.h"
#include "model/units/UnitFaceAnimationData.h"
#include "tools/picture/Sheet.h"

static constexpr int SIZE = 160;  // pixels

static std::vector<Picture> FacesOn(const Element& stage) {
    std::vector<Picture> faces;
    // Each look lets 0.4 seconds pass first, so the face is seen after it has had time to change.
    auto look = [&] {
        Robot::Run(0.4f);
        faces.push_back(Robot::Look(SIZE, SIZE));
    };
    Object* scene = Templates::Build(stage).Instantiate(nullptr);
    UnitMaterialController& face = *scene->GetInChildren<Unit>()->UnitMaterialController();
    look();
    for (const UnitFaceAnimationState& emote : face.FaceData()->_emotes)
        if (std::islower(uint8_t(emote.Name[0]))) {  // the others go with the motions of their names
            face.DoEmote(emote.Name);
            look();
        }
    scene->Destroy();
    Robot::Run(0);
    return faces;
}

// Without an id any unit with a hero's class is meant; with one, only the unit of exactly that id,
// whatever its class.
static bool IsMeant(const UnitData& unit, std::string_view id) {
    return id.empty() ? dynamic_cast<const CharacterClassData*>(unit._class.Data()) != nullptr : unit._guid == id;
}

Picture DrawFaces(std::string_view unitId) {
    Canvas::Screen().SetPixels(SIZE, SIZE);
    Templates::Add("Portraits.xml", ReadFile(Content::FolderBesideProgram() / "stills/portraits.xml"));
    std::vector<std::vector<Picture>> rows;
    for (const Element& still : Templates::Expand("Portraits").Children)
        for (const UnitData* unit : AllRecords<UnitData>())
            if (IsMeant(*unit, unitId) && unit->_iconAsset.Path == Format("pictures/portraits/{0}", still.Get("name")))
                rows.push_back(FacesOn(still.Children.at(0)));
    // Also guards rows[0] below, which sets the sheet's width: 7 faces in 3 rows give 1120 by 480
    // pixels.
    if (rows.empty())
        throw std::invalid_argument(Format("there is no unit {0} with a portrait", unitId));

    Picture sheet = Sheet::Blank(SIZE * int(rows[0].size()), SIZE * int(rows.size()));
    for (size_t row = 0; row < rows.size(); row++)
        for (size_t column = 0; column < rows[row].size(); column++)
            Sheet::Paste(sheet, rows[row][column], SIZE * int(column), SIZE * int(row));
    return sheet;
}
