#include "engine/canvas/Canvas.h"
#include "engine/scene/Pattern.h"
#include "tests/ui/ScreenTest.h"

struct TemplatesTest : ScreenTest {};

/// Components that templates already use and nobody has written yet.
static const std::set<std::string> UNBUILT{"AchievementItem", "AchievementPanel", "Badge", "CampaignCard", "HomePanel", "PlayerProfileIconFill"};

TEST_F(TemplatesTest, EveryIdFillsAFieldAndNoFieldStaysEmpty) {
    for (const std::string& name : UNBUILT)
        EXPECT_FALSE(Class::Find(name)) << name << " is built: take it out of the list";
    for (const std::string& name : Templates::Names())
        try {
            EXPECT_EQ(Templates::EmptyFields(*Templates::PatternOf(name).Tree()), "");
        } catch (const TemplateError& error) {
            std::string_view message = error.what(), NOBODY = "there is no component ";
            size_t at = message.find(NOBODY);
            if (at == std::string_view::npos || !UNBUILT.count(std::string(message.substr(at + NOBODY.size()))))
                ADD_FAILURE() << message;
        }
}
