#include "screens/mail/WarReportItemContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/army/BattleResult.h"
#include "model/army/HospitalWrapper.h"
#include "model/army/LossesType.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/messages/Message.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/MessageWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/TournamentStatistics.h"
#include "model/quests/TournamentStatsType.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/MailStates.h"
#include "screens/mail/AdvisersReportsHelper.h"
#include "screens/mail/BattleResultNote.h"
#include "screens/mail/MailHelper.h"
#include "screens/mail/ReportTabs.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(WarReportItemContext, BaseReportContext,
    FIELD(State), FIELD(ShowPreviousReport), FIELD(ShowNextReport), FIELD(ShowResultDetails), FIELD(IsMassacre),
    FIELD(TargetName), FIELD(LeftValue), FIELD(RightValue), METHOD(ShowPreviousReportClick),
    METHOD(ShowNextReportClick))

static constinit Logger Log("WarReportItemContext");

const AdvisersReportsHelper& WarReportItemContext::Adviser() const {
    return _onNavigate ? AdvisersReportsHelper::Instance() : VantrelAdvisersReportsHelper::Instance();
}

/// Returns what the attackers wanted to do in a battle. Attacks have no type of their own, so they count as robberies.
static WarReportItemContext::ActionType ActionOf(TroopsOrderId order) {
    using enum WarReportItemContext::ActionType;
    switch (order) {
    case TroopsOrderId::Attack:
    case TroopsOrderId::Robbery: return Robbery;
    case TroopsOrderId::Occupation: return Occupation;
    case TroopsOrderId::Intelligence: return Intelligence;
    case TroopsOrderId::Reinforcement: return Reinforcement;
    case TroopsOrderId::MissileStrike: return MissileStrike;
    default: Log.Error(Format("A battle with the order {0}.", order)); return Robbery;
    }
}

/// In a massacre, which is a tournament about towers, players can revive most of the troops that they lose. Returns
/// true if the battle belonged to a massacre, and the player may still have troops to revive. This is the case while
/// this massacre is running, and as long as the hospital contains troops from any massacre.
static bool CanRestoreMassacreLosses(const UserReadGuard& user, const BattleResult& result) {
    if (result.StatisticsByTournament.IsNullOrEmpty()) return false;
    const auto current =
        user.GlobalEvents().GetFirstTournament(TournamentStatsType::TowerMassacre, /*onlyRunning=*/false);
    const auto quest = current ? user.Quests().GetQuestById(current->QuestId) : nullptr;
    const bool isRunning = quest && !user.Quests().IsCompletedByDeadline(current);
    const bool hasLosses = !user.Hospital().IsEmpty(LossesType::Massacre);
    return result.StatisticsByTournament.Any([&](const auto& tournament) {
        const bool isCurrent = isRunning && quest->PrototypeId == tournament->PrototypeId;
        return tournament->Statistics && (hasLosses || isCurrent) &&
               tournament->Statistics.Any(
                   [](const auto& item) { return item->StatsType == TournamentStatsType::TowerMassacre; });
    });
}

/// Shows a report about a battle or reinforcements: the result, the losses and the opponent. If the target was a
/// protected new player, the troops returned without a battle. The report shows this as a defeat.
void WarReportItemContext::Show(const UserReadGuard& user, const Ref<vantrel::Message>& message) {
    const auto& body = *message->Body;
    const auto& result = body.BattleResult;
    const bool isBattle = body.TypeId == MessageTypeId::BattleResult;
    const bool isTargetProtected = body.TypeId == MessageTypeId::UserUnderNoviceProtection;
    const bool isAttack = (isBattle || isTargetProtected) && result;
    const auto action = isAttack ? ActionOf(result->AttackerTroopsOrder) : ActionType::Reinforcement;
    ReportType.Set(action);
    if (isBattle)
        ResultType = AdvisersReportsHelper::GetWonState(*message);
    else
        ResultType = isTargetProtected ? BattleResultType::Negative : BattleResultType::Positive;
    ShowResultDetails.Set(true);
    ShowLosses(user, *message);
    IsMassacre.Set(result && CanRestoreMassacreLosses(user, *result));
    BattleResultNote::GetNotes(user, *message).Show(user, *AvatarContext);
    TargetName.Set(VantrelAdvisersReportsHelper::GetTargetName(user, *message));
}

/// Returns the number of lost troops. Reports don't show the power of lost troops, because it changes over time and
/// differs between players.
static String CountFallen(const Ref<Troops>& losses) {
    const int64_t count = losses ? losses->CountByType.Sum([](const auto& each) { return each.Value; }) : 0;
    return FormatHelper::Amount(static_cast<double>(count));
}

/// Shows how many troops both sides have lost. For reinforcements, shows the power of the troops instead.
void WarReportItemContext::ShowLosses(const UserReadGuard& user, const vantrel::Message& message) {
    const auto& body = *message.Body;
    const auto show = [&](BattleReportType state, const String& left, const String& right) {
        State.Set(state);
        LeftValue.Set(left);
        RightValue.Set(right);
    };
    if (body.TypeId == MessageTypeId::BattleResult) {
        const bool isWon = ResultType == BattleResultType::Positive;
        return show(isWon ? BattleReportType::Win : BattleReportType::Lose,
                    CountFallen(body.BattleResult->TroopsLosses), CountFallen(body.BattleResult->OpponentTroopsLosses));
    }
    // The target was a protected new player, so the troops returned without a battle, and nobody has lost troops.
    if (body.TypeId == MessageTypeId::UserUnderNoviceProtection) return show(BattleReportType::Lose, "0", "0");
    if (!body.Troops) {
        ShowResultDetails.Set(false);
        return show(BattleReportType::Reinforcement, "", "");
    }
    // Returned troops belong to the player, so their power includes the player's bonuses. Reinforcements can belong to
    // another player, so show their power without bonuses.
    const bool isOwn = body.TypeId == MessageTypeId::TroopsSentBack;
    double power = 0;
    for (const auto& [typeId, count] : body.Troops->CountByType)
        if (const auto type = StaticData::GetObjectType(typeId))
            power += static_cast<double>(count) * (isOwn ? user.Troops().GetAverageDefenderPower(*type)
                                                         : TroopsWrapper::GetPureAverageDefenderPower(*type));
    show(BattleReportType::Reinforcement, "", Format("+{0}", FormatHelper::Amount(power)));
}

void WarReportItemContext::SetHeader(const UserReadGuard& user, const Ref<vantrel::Message>& message,
                                     Action<int64_t> onNavigate) {
    _onNavigate = std::move(onNavigate);
    Set(user, message);
    IsRead.Set(true);
    ShowResultDetails.Set(false);
    const auto newestFirst = MailHelper::GetVantrelReports(user, WarMailContext::VantrelType);
    // If the filter hides this report, the position is -1. The older report is then the newest one in the list.
    const auto position = newestFirst.IndexOf(message);
    const auto getId = [&](int32_t index) {
        return index >= 0 && index < newestFirst.Count() ? newestFirst[index]->Header->Id : 0;
    };
    _previousId = getId(position + 1);
    _nextId = getId(position - 1);
    ShowPreviousReport.Set(_previousId != 0);
    ShowNextReport.Set(_nextId != 0);
}

/// Deletes the report that is open on its own screen, and returns to the list of reports.
static void DeleteAndLeave(int64_t messageId) {
    AppModel::EditUser().Messages().RemoveMessage(messageId);
    const auto forms = AppViewModel::Forms();
    // Remove the old mail screen and this screen from the history, so that "Back" doesn't lead to them.
    if (const auto previous = forms->PreviousForm(); previous && previous->Type() == FormType::MailForm)
        forms->RemovePrevious();
    forms->Open(New<MailState>(MailTab::VantrelReports));
    forms->RemovePrevious();
}

/// Deletes the report. If it is open on its own screen, asks the player first.
void WarReportItemContext::Delete() {
    const bool isOnOwnScreen = _onNavigate != nullptr;
    if (!isOnOwnScreen) return BaseReportContext::Delete();
    Ask(Warning(Localized("forms-battleResultForm-deleteQuestion")), &DeleteAndLeave, MessageId);
}

void WarReportItemContext::ShowDetails() { AppViewModel::Forms()->Open(New<BattleResultState>(MessageId)); }

}
