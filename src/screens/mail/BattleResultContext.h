#pragma once

#include "screens/controls/ResourcesContext.h"
#include "screens/forms/MailStates.h"
#include "screens/login/ShareStoryContext.h"
#include "screens/mail/BattleInfoContexts.h"
#include "screens/mail/BattleShieldContext.h"
#include "screens/mail/WarReportItemContext.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

/// The report of a battle, a strike or a reinforcement, and what the player can do about it.
class BattleResultContext : public FormContext<BattleResultState> {
    VANTREL_OBJECT(BattleResultContext)
public:
    VANTREL_NESTED_ENUM(Types, int32_t, BattleResult = 0, Reinforcement = 1)

    /// A report is there.
    BoolProperty ShowContent;
    /// A `Types`.
    IntProperty ReportType;
    /// A `BattleResultType`.
    IntProperty ResultType;
    /// The same for a battle, 2 for anything else.
    IntProperty Outcome;
    Child<WarReportItemContext> ReportItem;
    Child<vantrel::BattleInfoContext> BattleInfo;
    Child<IntelligenceBattleResultInfo> Intelligence;
    Child<ReinforcementBattleResultContext> Reinforcement;
    Child<ContextList<TrophyItemContext>> Trophies;
    /// What the enemy took.
    Child<ResourcesContext> Robbed;
    Child<BattleResultContactsContext> Contacts;
    /// What protected the one who was attacked, if anything did.
    Child<BattleShieldContext> ShieldEffect;
    /// After a strike, while missiles are on sale; otherwise "".
    StringProperty MissileText;
    /// The alliance city that lost a level by the battle.
    StringProperty AllianceCityText;
    // A joint attack in which the player took part: his own troops, or all.
    BoolProperty CooperativeResultAvailable, CooperativeResultExtendedMode;
    /// Of a battle that was won.
    Child<ShareStoryContext> Sharing;
    BoolProperty CanUseHospital;
    BoolProperty NeedAdditionalTroops;
    StringProperty AdditionalTroopsText;
    BoolProperty CanUseAllianceHelp;

    void AdditionalTroopsCallback();
    void GoToHospitalCallback();
    void GetMissleCallback();
    void CreateAllianceHelpRequest();
    void SwitchCooperativeResultMode();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowReport(const UserReadGuard& user, const Ref<Message>& message);
    void ShowBattle(const UserReadGuard& user, const Message& message);
    void ShowShield(const UserReadGuard& user, const Message& message);
    void ShowMissiles(const UserReadGuard& user, const Message& message);
    void ShowActions(const UserReadGuard& user, const Message& message);
    void OnNavigationButtonClick(int64_t messageId);
    /// The one that is shown; null when it was deleted.
    Ref<Message> GetMessage(const UserReadGuard& user) const;

    int64_t _lastSeenMessageId = 0;
};

}
