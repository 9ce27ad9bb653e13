/*
 * Prepares an alliance with a leader, an officer, a plain member and someone asking to join,
 * together with the screens that show it. Watch and Members are drafts that tests may edit freely.
 * Tell copies both into a new AllianceInfo, gives it to the account and lets the screen run for a
 * moment. Open calls Tell first, so that the account has its alliance before the panel appears.
 */
#pragma once
#include "account/AccountManager.h"
#include "alliance/AlliancePanel.h"
#include "alliance/emblems/GravemoorEmblemManager.h"
#include "engine/content/Content.h"
#include "model/account/UserAccount.h"
#include "model/alliance/Alliance.h"
#include "model/time/UnixTimeUtility.h"
#include "realtime/SessionManager.h"
#include "tests/content/AdvancedScreenTest.h"

using Names = std::vector<std::string>;

// Puts a clone into a shared object of its own, so that what the account holds is not the draft a
// test goes on editing.
template <class T> Shared<T> CopyOf(const T& value) { return std::make_shared<T>(Cloned(value)); }

/// The panel of an alliance that a test writes, without a server.
struct AlliancePanelTest : AdvancedScreenTest {
    AlliancePanelTest() {
        ServiceLocator::Bind<SessionManager>(std::make_shared<SingletonProvider<SessionManager>>());
        Content::UseFolder(Content::FolderBesideProgram());  // for the emblems' shapes
        ServiceLocator::Bind<GravemoorEmblemManager>(std::make_shared<HierarchyProvider<GravemoorEmblemManager>>());
        Object::Create("Emblems")->Add<GravemoorEmblemManager>()->Initialize();
        Make({"AlliancePanel", "AllianceHallHudPanel", "AllianceRiadPrizeTierDetailsPanel", "DetailsHelpPanel", "MessageBoxPanel",
              "ConfirmYesNoPanel", "ErrorStingerPanel", "EmblemEditorPanel"});
        auto account = std::make_shared<UserAccount>(Cloned(*Account->UserAccount()));
        // The account, the group and Watch carry the same id, which makes the player belong to
        // this alliance.
        account->AllianceInfo.Edit().AllianceId = "watch";
        Account->UpdateUserAccount(account, true);
        auto group = std::make_shared<ApiGroup>();
        group->id = "watch";
        group->name = "<b>Night</b> Watch";
        // Written by hand: Add doesn't change this count.
        group->edgeCount = 4;
        group->maxCount = 30;
        group->open = true;
        Watch.Id = "watch";
        Watch.ApiGroup = group;
        Watch.LastLeaderLoginTime = UnixTimeUtility::Now();
        Watch.Settings.Motto = "We sleep when the dead do.";
        // Tests reach members by place, Members[0] as the viewer and Members[1] as the plain
        // member, so a new one belongs at the end.
        Add("player", "You", AllianceRole::Leader, 20, 900);
        Add("a", "Old <i>Fenwick", AllianceRole::Member, 31, 500);
        Add("b", "Ravenna", AllianceRole::Officer, 24, 25000);
        Add("c", "Gutterpike", AllianceRole::PendingRequest, 9, 100);
    }

    ~AlliancePanelTest() override { Content::Shutdown(); }

    // The reference stays valid when more members are added, because the vector holds pointers.
    // The member appears on the screen only after the next Tell.
    AllianceMemberInfo& Add(const std::string& id, const std::string& name, AllianceRole role, int level, double power) {
        AllianceMemberInfo& member = *Members.emplace_back(std::make_shared<AllianceMemberInfo>());
        member.Id = id;
        member.UserInfo.GuildName = name;
        member.GroupUserInfo.state = int(role);
        member.AccountProgressInfo.AccountLevel = level;
        member.PowerRating = power;
        return member;
    }

    /// As an answer of the server does.
    void Tell() {
        auto info = std::make_shared<AllianceInfo>();
        info->Alliance = CopyOf(Watch);
        std::vector<Shared<AllianceMemberInfo>> members;
        for (const auto& member : Members)
            members.push_back(CopyOf(*member));
        info->AllianceMembers.Edit() = std::move(members);
        Account->UpdateAllianceInfo(info);
        Robot::Run(0.3f);
    }
    AlliancePanel& Open() {
        Tell();
        auto* panel = ServiceLocator::Get<UIManager>()->Open<AlliancePanel>();
        Robot::Run(0.3f);
        return *panel;
    }
    /// What stands in all texts of this id that can be seen.
    static Names Texts(std::string_view id) {
        Names texts;
        for (const Text* text : Canvas::Screen().Owner().GetAllInChildren<Text>())
            if (text->Owner().Name() == id)
                texts.push_back(text->Value());
        return texts;
    }

    Alliance Watch;
    std::vector<std::shared_ptr<AllianceMemberInfo>> Members;
};
