/*
 * Watches the characters who stand and walk in the yard of the home screen: those the player
 * chose, who stay, and visitors, who come, wander and leave. The tests set preferences or records,
 * enter home through YardTest, let simulated time pass, and then look at who is there, where they
 * stand and which names are shown. EnterWith allows no visitors, so tests that want them raise the
 * limit afterwards or spawn one by hand. Others hang name tags on bare objects placed before the
 * camera, to check how names make room for each other.
 */
#include "assets/TemplatePoolManager.h"
#include "combat/units/UnitManager.h"
#include "engine/canvas/Canvas.h"
#include "engine/render/Camera.h"
#include "meta/yard/MacroLocator.h"
#include "meta/yard/NametagPanel.h"
#include "model/characters/Character.h"
#include "model/characters/CharacterClassData.h"
#include "model/characters/Pet.h"
#include "model/characters/PetData.h"
#include "model/units/MacroStateAIData.h"
#include "model/units/UnitData.h"
#include "tests/meta/yard/YardTest.h"

struct HomeStateSceneScriptTest : YardTest {
    // Counts the units known to the manager, not the yard's list, so a figure that was left behind
    // shows up here.
    size_t CountUnits() const { return ServiceLocator::Get<UnitManager>()->Units().Values().size(); }
    // Hands out the record itself and not a copy, so a change reaches the characters that read
    // their behaviour from it.
    MacroStateAIData& BehaviourOf(const std::string& id) const { return *Records->Get<UnitData>(id)->_homesScreenAI; }
};

TEST_F(HomeStateSceneScriptTest, ThreeStandThereAtFirstAndVisitorsComeUntilTheYardIsFull) {
    Account->SetHomeScreenMaxCharacters(4);
    Account->SetCharactersOnHomeScreen(true, {"odo"});
    EnterHome();
    EXPECT_EQ(Present().size(), 3u);
    EXPECT_TRUE(Yard().GetMacroUnit("odo"));
    // Visitors come about ten seconds apart, so each turn lasts a little longer than that. One
    // chosen and four visitors make five, and the last turn shows that no sixth is let in.
    for (size_t expected : {4u, 5u, 5u}) {
        Robot::Run(10.2f);
        EXPECT_EQ(Present().size(), expected);
    }
    // A set of five different spots for five characters means that no two of them share one.
    std::set<const Locator*> spots;
    for (const Ref<MacroUnitAI>& character : Yard().Characters())
        spots.insert(character->CurrentLocator());
    EXPECT_EQ(spots.size(), 5u);
    EXPECT_EQ(TextsOf<NametagPanel>().size(), 5u);
}

TEST_F(HomeStateSceneScriptTest, AVisitorWalksInGoesFromSpotToSpotAndWalksOutWhileTheChosenStay) {
    // Shortened so that a whole visit fits into the test. Odo gets the same short life, which
    // shows that it does not send away somebody who was chosen.
    for (MacroStateAIData* behaviour : {&BehaviourOf("odo"), &BehaviourOf("durgan")}) {
        behaviour->_totalLifetime = 20;
        behaviour->_locationTimeMin = behaviour->_locationTimeMax = 1;
    }
    EnterWith({"odo"});
    Start(Yard().SpawnCharacter(Account->GetCharacterByUnitID("durgan", true), {}));
    // EnterWith left no room for visitors. Now there is room for one, and durgan fills it, so
    // nobody else walks in while he is watched.
    Account->SetHomeScreenMaxCharacters(1);
    StepUntil([&] { return Yard().GetMacroUnit("durgan"); });
    // The screen is 1280 pixels wide. He has to appear at least 100 to the left of it and, as
    // checked at the end, vanish at least 100 to the right, at 1380, so that the player never sees
    // him pop in or out.
    EXPECT_LT(PixelOf("durgan").x, -100);

    std::set<const Locator*> spots;
    Vec3 last = Who("durgan").Unit()->Position();
    float lastSeen = 0;
    // At most 1200 frames of a thirtieth of a second, which is 40 seconds or twice his lifetime.
    // The loop ends sooner once he is gone.
    for (int frame = 0; frame < 1200 && Yard().GetMacroUnit("durgan"); frame++, Robot::Run(1 / 30.f)) {
        const MacroUnitAI& visitor = Who("durgan");
        const Vec3 now = visitor.Unit()->Position();
        // Stores the new position and compares it with the old one in a single step. Less than 0.2
        // in a thirtieth of a second means less than 6 per second, so a jump from one place to
        // another would fail.
        ASSERT_LT(glm::distance(std::exchange(last, now), now), 0.2f);
        lastSeen = PixelOf("durgan").x;
        // At a spot he has to stand right on it, and the spot is noted. On his way out, odo's
        // conversation must be down to one unit, so nobody keeps talking to a visitor who is
        // walking off.
        if (visitor.CurrentState() == MacroUnitAI::AIState::AtLocation) {
            ASSERT_LT(glm::distance(now, visitor.CurrentLocator()->Position()), 0.05f);
            spots.insert(visitor.CurrentLocator());
        } else if (visitor.CurrentState() == MacroUnitAI::AIState::Exiting)
            ASSERT_EQ(Who("odo").GetConversationUnits().size(), 1u);
    }
    // At least three different spots, so he really wandered instead of waiting at the first one.
    EXPECT_GT(spots.size(), 2u);
    EXPECT_GT(lastSeen, 1380);
    EXPECT_EQ(Present(), Texts{"odo"});
    EXPECT_EQ(TextsOf<NametagPanel>(), Texts{"Odo"});
    EXPECT_EQ(CountUnits(), 1u);
}

TEST_F(HomeStateSceneScriptTest, AVisitorWhoFindsNoFreeSpotWalksThrough) {
    // With so large a radius odo blocks the spots around him, and none is left for the visitor. He
    // then goes straight on to the exit instead of waiting or standing inside somebody.
    Records->Get<UnitData>("odo")->_radius = 100;
    EnterWith({"odo"});
    Account->SetHomeScreenMaxCharacters(1);
    Robot::Run(10);
    ASSERT_EQ(Present().size(), 2u);
    EXPECT_EQ(Yard().Characters().back()->CurrentState(), MacroUnitAI::AIState::Exiting);
}

TEST_F(HomeStateSceneScriptTest, NamesOfThoseWhoStandTogetherLieAboveEachOther) {
    EnterWith({});
    auto* panel = Ui->Get<NametagPanel>();
    const Vec3 view = Normalized(::Camera::Live()->Owner().Forward()),
               middle = ::Camera::Live()->Owner().Position() + view * 12.f;
    std::vector<Widget*> tags;
    // The three stand on one line of sight at 14, 12 and 13 from the camera, so their names would
    // cover each other. They are made out of order, so that the distance and not the order of
    // creation must decide who lies where.
    for (float further : {2.f, 0.f, 1.f}) {
        Object* stand = Object::Create("Stand");
        stand->SetPosition(middle + view * further);
        // There is no unit here, so the tag follows the bare object passed as the last argument.
        UnitNametagPlumbob* tag = panel->SpawnNametag(nullptr, NametagPanel::NametagType::Normal, stand);
        tag->Owner().GetInChildren<Text>()->SetText("Somebody");
        tags.push_back(tag->Owner().Get<Widget>());
    }
    Robot::Run(2);
    const float height = tags[0]->Place().Height;
    ASSERT_GT(height, 10);
    // Y grows downwards, so the nearest name, tags[1], has the largest value. tags[2] lies one
    // height above it and tags[0], the farthest, one more.
    EXPECT_NEAR(tags[1]->Place().Y - tags[2]->Place().Y, height, 1) << "the nearest stays, the next lies above it";
    EXPECT_NEAR(tags[2]->Place().Y - tags[0]->Place().Y, height, 1);
    panel->ClearAll();
}

TEST_F(HomeStateSceneScriptTest, NamesOfNeighboursDoNotReadAsOne) {
    EnterWith({});
    auto* panel = Ui->Get<NametagPanel>();
    const Object& eye = ::Camera::Live()->Owner();
    // The first column of the camera's matrix points to its right, so stepping along it moves a
    // name sideways at an unchanged distance.
    const Vec3 place = eye.Position() + Normalized(eye.Forward()) * 12.f, right = Normalized(Vec3(eye.World()[0]));
    std::vector<std::pair<Object*, Widget*>> people;
    for (float aside : {0.f, 1.f}) {
        Object* stand = Object::Create("Stand");
        stand->SetPosition(place + right * aside);
        UnitNametagPlumbob* tag = panel->SpawnNametag(nullptr, NametagPanel::NametagType::Normal, stand);
        tag->Owner().GetInChildren<Text>()->SetText("Somebody");
        people.emplace_back(stand, tag->Owner().Get<Widget>());
    }
    Robot::Run(0.1f);
    const Rect first = people[0].second->Place();
    // The two stand one metre apart at first, so the gap between their names tells how many canvas
    // units a metre takes at this distance.
    const float unitsPerMetre = std::abs(people[1].second->Place().X - first.X);
    // Leaves a gap of 4 units between the names. With a width of 100 and 80 units to a metre, the
    // second would stand 104 / 80 = 1.3 metres aside. They do not overlap, yet one must still move
    // up, or they would read as a single name.
    people[1].first->SetPosition(place + right * ((first.Width + 4) / unitsPerMetre));
    Robot::Run(2);
    EXPECT_NEAR(std::abs(people[0].second->Place().Y - people[1].second->Place().Y), first.Height, 1);
    panel->ClearAll();
}

TEST_F(HomeStateSceneScriptTest, ANameThatWouldRunIntoAButtonIsNotShown) {
    EnterWith({});
    auto* panel = Ui->Get<NametagPanel>();
    auto alphaAt = [&](Vec2 pixel) {
        // A point on the ray through a pixel is seen at that pixel, so the name appears where the
        // test wants it.
        const Camera::Ray ray = Camera::Live()->RayThroughScreen(pixel);
        Object* stand = Object::Create("Stand");
        stand->SetPosition(ray.From + ray.Way * 12.f);
        UnitNametagPlumbob* tag = panel->SpawnNametag(nullptr, NametagPanel::NametagType::Normal, stand);
        tag->Owner().GetInChildren<Text>()->SetText("Somebody");
        Robot::Run(1);
        const float alpha = tag->Owner().Get<Widget>()->Alpha();
        // The value is read before this, because the tag is gone afterwards. Clearing also keeps
        // it from pushing aside the name of the next call.
        panel->ClearAll();
        return alpha;
    };
    EXPECT_EQ(alphaAt({640, 400}), 1);
    // The first name hangs in an open part of the screen and is fully shown. This one lies right
    // over a button and has to be invisible.
    const Vec2 door = Canvas::Screen().PixelOf(Robot::At("HomePanel/_raidSelect"));
    EXPECT_EQ(alphaAt(door), 0);
}

TEST_F(HomeStateSceneScriptTest, ThereIsASpotForEveryHeroAndPetOfTheGame) {
    auto account = Records->NewAccount();
    // The account starts without heroes, so that none is owned twice once they have been added
    // from the records.
    account->Characters.Edit().clear();
    Texts everybody;
    std::vector<UnitData*> units;
    (*Records)->Get(units);
    // Units of another class, or without a behaviour for the home screen, have no place in the
    // yard and are left out.
    for (const UnitData* unit : units)
        if (dynamic_cast<const CharacterClassData*>(unit->_class.Data()) && unit->_homesScreenAI.Data()) {
            auto hero = std::make_shared<Character>();
            // The id goes into the list of those to choose and into the hero in one step, as
            // emplace_back answers with the new entry. Pets are done the same way below.
            hero->UnitDataID = everybody.emplace_back(unit->_guid);
            account->Characters.Edit().push_back(hero);
        }
    std::vector<PetData*> pets;
    (*Records)->Get(pets);
    for (const PetData* pet : pets) {
        auto owned = std::make_shared<Pet>();
        owned->PetDataId = everybody.emplace_back(pet->_guid);
        account->Pets.Edit().push_back(owned);
    }
    Account->UpdateUserAccount(account, true);

    EnterWith(everybody);
    Robot::Run(1);
    // If the records gave nobody, an empty yard would match an empty list, so a least number is
    // asked for.
    EXPECT_GT(everybody.size(), 10u);
    EXPECT_EQ(Present().size(), everybody.size());
}

TEST_F(HomeStateSceneScriptTest, TheYardFollowsThePreferences) {
    EnterWith({"odo", "durgan"});
    // Longer than it takes a visitor to come, which shows that a limit of zero keeps them out.
    Robot::Run(11);
    EXPECT_EQ(Present(), (Texts{"durgan", "odo"}));

    Account->SetHomeScreenMaxCharacters(1);
    Account->SetCharactersOnHomeScreen(false, {"durgan"});
    // No time passes before this check: somebody no longer chosen is gone at once, while the
    // visitor needs some ten seconds to arrive.
    EXPECT_EQ(Present(), Texts{"odo"});
    Robot::Run(10);
    EXPECT_EQ(Present().size(), 2u);
    Account->SetHomeScreenShowNameTags(false);
    EXPECT_EQ(Present().size(), 2u) << "a visitor keeps his time";
    EXPECT_EQ(TextsOf<NametagPanel>(), Texts{});
    // The limit goes down before the names come back, so the visitor's name must not return with
    // odo's.
    Account->SetHomeScreenMaxCharacters(0);
    Account->SetHomeScreenShowNameTags(true);
    EXPECT_EQ(TextsOf<NametagPanel>(), Texts{"Odo"});
}

TEST_F(HomeStateSceneScriptTest, WhoIsStillOnHisWayComesOnceAndOnlyIfHeIsStillWanted) {
    EnterWith({});
    Account->SetHomeScreenMaxCharacters(1);
    // Both calls fall before the next frame, while the two are still on their way. Odo must not
    // come twice because of the second call, and durgan must not turn up after he was taken back.
    Account->SetCharactersOnHomeScreen(true, {"odo", "durgan"});
    Account->SetCharactersOnHomeScreen(false, {"durgan"});
    Robot::Run(1);
    EXPECT_EQ(Present(), Texts{"odo"});

    Account->SetCharactersOnHomeScreen(true, {"durgan"});
    // Leaves while durgan is still being fetched. Nobody may remain, neither with the manager nor
    // as an object in the scene, which is why both are asked.
    Leave();
    Robot::Run(1);
    EXPECT_EQ(CountUnits(), 0u);
    EXPECT_FALSE(SceneObjectUtility::FindObjectOfType<Unit>());
}

TEST_F(HomeStateSceneScriptTest, WithoutNameTagsAVisitorStillTakesASpot) {
    Account->SetHomeScreenShowNameTags(false);
    // Entered without a choice, so three stand there from the start and the visitor is the fourth
    // and last in the list. He needs a spot even though no name hangs above him.
    EnterHome();
    Robot::Run(10);
    ASSERT_EQ(Present().size(), 4u);
    EXPECT_TRUE(Yard().Characters().back()->CurrentLocator());
    EXPECT_EQ(TextsOf<NametagPanel>(), Texts{});
}

TEST_F(HomeStateSceneScriptTest, WhileTheYardIsNotShownTimeStandsStill) {
    BehaviourOf("odo")._totalLifetime = 5;
    EnterWith({});
    Account->SetHomeScreenMaxCharacters(3);
    Start(Yard().SpawnCharacter(Account->GetCharacterByUnitID("odo", true), {}));
    Yard().DisableScript();
    // Longer than odo's lifetime of 5 and than the wait for another visitor. With the clock
    // standing still he must not leave, and nobody may join him.
    Robot::Run(12);
    EXPECT_EQ(Present(), Texts{"odo"});
    EXPECT_EQ(TextsOf<NametagPanel>(), Texts{});
    Yard().EnableScript();
    Robot::Run(1);
    // He is still on his way in, so the twelve seconds have not been counted against him.
    EXPECT_EQ(Who("odo").CurrentState(), MacroUnitAI::AIState::Moving);
    EXPECT_EQ(TextsOf<NametagPanel>(), Texts{"Odo"});
}

TEST_F(HomeStateSceneScriptTest, AChosenPetStaysInItsOwnSizeEvenIfItLivesForMomentsInAFight) {
    // Half a second of life is meant for a fight. The yard has to ignore it, or the pet would be
    // gone before the check.
    Records->Get<UnitData>("odo")->_timeToLive = Records->Get<UnitData>("odo")->_deathTimerOverride = 0.5f;
    auto pet = std::make_shared<PetData>();
    pet->_guid = "pet";
    pet->_uniData = Records->Get<UnitData>("odo");
    pet->_homeScreenScaleMultiplier = 0.5f;
    (*Records)->Populate({pet});
    auto account = Records->NewAccount();
    auto owned = std::make_shared<Pet>();
    owned->PetDataId = "pet";
    account->Pets.Edit().push_back(owned);
    Account->UpdateUserAccount(account, true);

    EnterWith({"pet"});
    Robot::Run(2);
    // The pet is chosen by its own id but looked up by that of its unit, since the yard knows its
    // characters by unit.
    EXPECT_FALSE(Who("odo").IsDestroyed());
    EXPECT_EQ(Who("odo").Owner().Local().Scale, Vec3(0.5f));
    Account->SetCharactersOnHomeScreen(false, {"pet"});
    EXPECT_EQ(Present(), Texts{});
}

TEST_F(HomeStateSceneScriptTest, ANewSkinIsWornOnTheSameSpotAndAMissingFigureHurtsNobodyElse) {
    EnterWith({"odo", "durgan"});
    Ref<Unit> before = Who("odo").Unit();
    const Locator* spot = Who("odo").CurrentLocator();
    Start(Yard().RespawnCharacter(Account->GetCharacterByUnitID("odo", true)));
    Robot::Run(0.5f);
    // The reference must have lost its object, which shows that the old figure was removed and not
    // just hidden.
    EXPECT_FALSE(before.Readable()) << "remains would pile up while the player stays at home";
    EXPECT_EQ(Who("odo").CurrentLocator(), spot);

    // Points the skin at a figure that does not exist. The old odo is taken away and no new one
    // comes, while durgan stays where he is.
    Records->Get<UnitData>("odo")->_defaultSkin->_skinAsset = {"world/heroes/Nobody"};
    Start(Yard().RespawnCharacter(Account->GetCharacterByUnitID("odo", true)));
    Robot::Run(0.5f);
    EXPECT_TRUE(TookError("Nobody"));
    EXPECT_EQ(Present(), Texts{"durgan"});
}

TEST_F(HomeStateSceneScriptTest, EmotesAreDrawnByWeightFromTheCharactersOwnAndTheSpots) {
    struct Case {
        StringIntDictionary own, ofSpot;
        bool allowOthers, canSpeak;
        std::string played;
    };
    // The weights leave a single outcome, though the draw is random. Nod with 0 never wins against
    // Bow with 2. A spot that allows no others shuts out even a weight of 1000, and without emotes
    // of its own nothing is played. A sum of 0 plays nothing either, and speech needs a character
    // who can speak.
    const Case cases[] = {
        {{{"Nod", 0}, {"Bow", 2}}, {}, true, true, "Bow"},
        {{{"Bow", 1000}}, {{"WarmHands", 1}}, false, true, "WarmHands"},
        {{{"Bow", 1}}, {}, false, true, ""},
        {{{"Bow", 0}}, {}, true, true, ""},
        {{{"speech", 1}}, {}, true, false, ""},
        {{{"speech", 1}}, {}, true, true, "speech"},
    };
    EnterWith({"odo"});
    auto* spot = Object::Create("Spot")->Add<MacroLocator>();
    for (const Case& one : cases) {
        SCOPED_TRACE(&one - cases);
        // Puts him on a spot made for the test, so that the spots of the yard have no say in the
        // draw.
        Who("odo").WarpToIdleState(spot);
        spot->LocationEmotes = one.ofSpot;
        spot->AllowOtherEmotes = one.allowOthers;
        BehaviourOf("odo")._animationEmotes = one.own;
        BehaviourOf("odo")._canSpeechBubble = one.canSpeak;
        Who("odo").PlayRandomEmote();
        Robot::Run(0.1f);
        EXPECT_EQ(Who("odo").IsSpeaking() ? "speech" : MotionOf("odo"), one.played);
        EXPECT_EQ(Who("odo").CurrentState() == MacroUnitAI::AIState::Emoting, !one.played.empty());
        // Lets the emote run out, so that the next case starts from rest.
        Robot::Run(3.6f);
    }
}

TEST_F(HomeStateSceneScriptTest, ATagStaysOverItsUnitAndGoesWithIt) {
    // Runs once without and once with a pool of templates, as a tag taken from a pool has to
    // follow and vanish just the same.
    for (bool pooled : {false, true}) {
        if (pooled)
            ServiceLocator::Get<TemplatePoolManager>()->InitializePoolParent();
        EnterWith({"odo"});
        Unit* unit = Who("odo").Unit();
        unit->Owner().SetPosition({2, 0, 1});
        Robot::Run(0.1f);
        Rect tag = Robot::At("NametagPanel/_nametagTemplate").Place();
        // Converted from pixels to canvas units, in which the tag's place is given. Its lower
        // edge, Y plus height, must sit on top of the head.
        Vec2 head = Canvas::Screen().ToUnits(Camera::Live()->WorldToScreen(unit->Top()));
        EXPECT_NEAR(tag.Center().x, head.x, 1);
        EXPECT_NEAR(tag.Y + tag.Height, head.y, 1);

        Object* other = Templates::Instantiate("Durgan", nullptr);
        // Level 7 is what the combat tag shows in front of the name, while the normal tag has the
        // name alone.
        other->Get<Unit>()->Init(Records->Get<UnitData>("durgan"), false, 7, 1, nullptr);
        Ui->Get<NametagPanel>()->SpawnNametag(other->Get<Unit>(), NametagPanel::NametagType::Combat);
        EXPECT_EQ(TextsOf<NametagPanel>(), (Texts{"<material=level>[Lv.7]</material>\nDurgan", "Odo"}));
        // The unit is destroyed without a word to the panel, which has to drop the tag on its own.
        other->Destroy();
        Robot::Run(0.1f);
        EXPECT_EQ(TextsOf<NametagPanel>(), Texts{"Odo"});
        EXPECT_EQ(CountUnits(), 1u);
    }
}
