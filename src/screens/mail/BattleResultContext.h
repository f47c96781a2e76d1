#pragma once

#include "screens/controls/ResourcesContext.h"
#include "screens/forms/MailStates.h"
#include "screens/login/ShareStoryContext.h"
#include "screens/mail/BattleInfoContexts.h"
#include "screens/mail/BattleShieldContext.h"
#include "screens/mail/WarReportItemContext.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

/// The screen with the report of a battle, a missile strike or a reinforcement. Suggests what the player can do next.
class BattleResultContext : public FormContext<BattleResultState> {
    VANTREL_OBJECT(BattleResultContext)
public:
    VANTREL_NESTED_ENUM(Types, int32_t, BattleResult = 0, Reinforcement = 1)

    /// False if there is no report to show.
    BoolProperty ShowContent;
    /// Whether the report is about a battle or about reinforcements. This is a value of `Types`.
    IntProperty ReportType;
    /// Whether the reader's side has won. This is a value of `BattleResultType`.
    IntProperty ResultType;
    /// Selects the background and the sound of the screen. 0 is a victory, and 1 is a defeat. 2 means that there was no
    /// real battle, because the report is about scouts or reinforcements.
    IntProperty Outcome;
    Child<WarReportItemContext> ReportItem;
    Child<vantrel::BattleInfoContext> BattleInfo;
    Child<IntelligenceBattleResultInfo> Intelligence;
    Child<ReinforcementBattleResultContext> Reinforcement;
    Child<ContextList<TrophyItemContext>> Trophies;
    /// The points that the player has won in addition to the `Trophies`.
    Child<ContextList<TrophyItemContext>> Points;
    /// Resources that the enemy has taken.
    Child<ResourcesContext> Robbed;
    Child<BattleResultContactsContext> Contacts;
    /// The shield that has protected the target, if there was one.
    Child<BattleShieldContext> ShieldEffect;
    /// An offer of more missiles after a missile strike, or "".
    StringProperty MissileText;
    /// Names the alliance city that has lost a level in the battle, or "".
    StringProperty AllianceCityText;
    // Only for a joint attack. `CooperativeResultAvailable` is true if the player can see the troops of all members.
    // `CooperativeResultExtendedMode` is true while they are shown.
    BoolProperty CooperativeResultAvailable, CooperativeResultExtendedMode;
    /// The button for publishing a victory on Facebook.
    Child<ShareStoryContext> Sharing;
    BoolProperty CanUseHospital;
    BoolProperty NeedAdditionalTroops;
    StringProperty AdditionalTroopsText;
    BoolProperty CanUseAllianceHelp;

    void AdditionalTroopsCallback();
    void GoToHospitalCallback();
    void BuyMissileCallback();
    void CreateAllianceHelpRequest();
    void SwitchCooperativeResultMode();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowReport(const UserReadGuard& user, const Ref<Message>& message);
    void HideBattleDetails();
    void ShowBattle(const UserReadGuard& user, const Message& message);
    void ShowShield(const UserReadGuard& user, const Message& message);
    void ShowMissiles(const UserReadGuard& user, const Message& message);
    void ShowActions(const UserReadGuard& user, const Message& message);
    void OnNavigationButtonClick(int64_t messageId);
    /// Returns the shown report, or null if it was deleted.
    Ref<Message> GetMessage(const UserReadGuard& user) const;

    int64_t _lastSeenMessageId = 0;
};

}
