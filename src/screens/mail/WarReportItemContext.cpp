#include "screens/mail/WarReportItemContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/heroes/ResurrectionWrapper.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/TroopsWrapper.h"
#include "model/messages/Message.h"
#include "model/messages/MessageTypeId.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/TournamentStatistics.h"
#include "model/quests/TournamentStatsType.h"
#include "model/sector/BattleResult.h"
#include "model/sector/LossesType.h"
#include "model/sector/Troops.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/MailStates.h"
#include "screens/mail/AdvisersReportsHelper.h"
#include "screens/mail/BattleResultNote.h"
#include "screens/mail/MailHelper.h"
#include "screens/mail/ReportTabs.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(WarReportItemContext, BaseReportContext, "Assets.Mobile.ViewModel.Mail.WarReportItemContext",
    FIELD(State), FIELD(ShowPreviousReport), FIELD(ShowNextReport), FIELD(ShowResultDetails), FIELD(IsMassacre),
    FIELD(TargetName), FIELD(LeftValue), FIELD(RightValue), METHOD(ShowPreviousReportClick),
    METHOD(ShowNextReportClick))

static constinit Logger Log("WarReportItemContext");

const AdvisersReportsHelper& WarReportItemContext::Adviser() const {
    return _onNavigate ? AdvisersReportsHelper::Instance() : VantrelAdvisersReportsHelper::Instance();
}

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

/// Returns true if the report belongs to a tournament in which the player gets losses back. The tournament must be
/// running, or some losses must still be available.
static bool IsMassacreReport(const UserReadGuard& user, const BattleResult& result) {
    if (result.StatisticsByTournament.IsNullOrEmpty()) return false;
    const auto current = user.GlobalEvents().GetFirstTournament(TournamentStatsType::TowerMassacre, false);
    const auto quest = current ? user.Quests().GetQuestById(current->QuestId) : nullptr;
    const bool isRunning = quest && !user.Quests().IsCompletedByDeadline(current);
    const bool hasLosses = !user.Resurrection().IsEmpty(LossesType::Massacre);
    return result.StatisticsByTournament.Any([&](const auto& tournament) {
        return tournament->Statistics && (hasLosses || (isRunning && quest->PrototypeId == tournament->PrototypeId)) &&
               tournament->Statistics.Any(
                   [](const auto& item) { return item->StatsType == TournamentStatsType::TowerMassacre; });
    });
}

/// Shows a report about a battle or reinforcements in the list.
void WarReportItemContext::Show(const UserReadGuard& user, const Ref<vantrel::Message>& message) {
    const auto& body = *message->Body;
    const auto& result = body.BattleResult;
    const bool isBattle = body.TypeId == MessageTypeId::BattleResult;
    const bool isLost = body.TypeId == MessageTypeId::UserUnderNoviceProtection;
    ReportType.Set(static_cast<int32_t>((isBattle || isLost) && result ? ActionOf(result->AttackerTroopsOrder)
                                                                       : ActionType::Reinforcement));
    ResultType = isBattle ? AdvisersReportsHelper::GetWonState(*message)
                 : isLost ? BattleResultType::Negative
                          : BattleResultType::Positive;
    ShowResultDetails.Set(true);
    ShowLosses(user, *message);
    IsMassacre.Set(result && IsMassacreReport(user, *result));
    BattleResultNote::GetNotes(user, *message).Show(user, *AvatarContext);
    TargetName.Set(VantrelAdvisersReportsHelper::GetTargetName(user, *message));
}

/// Returns the number of lost troops. The number is used because their power changes over time and depends on who
/// calculates it.
static String CountFallen(const Ref<Troops>& losses) {
    const int64_t count = losses ? losses->CountByType.Sum([](const auto& each) { return each.Value; }) : 0;
    return FormatHelper::Amount(static_cast<double>(count));
}

/// Shows the losses of both sides. For reinforcements, shows their power.
void WarReportItemContext::ShowLosses(const UserReadGuard& user, const vantrel::Message& message) {
    const auto& body = *message.Body;
    const auto show = [&](BattleReportType state, const String& left, const String& right) {
        State.Set(static_cast<int32_t>(state));
        LeftValue.Set(left);
        RightValue.Set(right);
    };
    if (body.TypeId == MessageTypeId::BattleResult) {
        State.Set(static_cast<int32_t>(ResultType == BattleResultType::Positive ? BattleReportType::Win
                                                                                : BattleReportType::Lose));
        LeftValue.Set(CountFallen(body.BattleResult->TroopsLosses));
        RightValue.Set(CountFallen(body.BattleResult->OpponentTroopsLosses));
        return;
    }
    if (body.TypeId == MessageTypeId::UserUnderNoviceProtection) return show(BattleReportType::Lose, "0", "0");
    if (!body.Troops) {
        ShowResultDetails.Set(false);
        return show(BattleReportType::Reinforcement, "", "");
    }
    // The power of the player's own troops includes all bonuses.
    const bool isOwn = body.TypeId == MessageTypeId::TroopsSentBack;
    double power = 0;
    for (const auto& [typeId, count] : body.Troops->CountByType)
        if (const auto type = StaticData::GetObjectType(typeId))
            power += static_cast<double>(count) * (isOwn ? user.Troops().GetAverageDefenderPower(*type)
                                                         : TroopsWrapperReadOnly::GetPureAverageDefenderPower(*type));
    show(BattleReportType::Reinforcement, "", Format("+{0}", RoundHalfAwayFromZero(power)));
}

/// Shows this report as the header of the open report, with buttons to the previous and the next one.
void WarReportItemContext::SetHeader(const UserReadGuard& user, const Ref<vantrel::Message>& message,
                                     Action<int64_t> onNavigate) {
    _onNavigate = std::move(onNavigate);
    Set(user, message);
    IsRead.Set(true);
    ShowResultDetails.Set(false);
    const auto reports = MailHelper::GetVantrelReports(user, WarMailContext::VantrelType);
    const auto place = reports.IndexOf(message);  // -1 if the filter hides this report
    const auto idAt = [&](int32_t index) {
        return index >= 0 && index < reports.Count() ? reports[index]->Header->Id : 0;
    };
    _previousId = idAt(place + 1);  // older reports are further down
    _nextId = idAt(place - 1);
    ShowPreviousReport.Set(_previousId != 0);
    ShowNextReport.Set(_nextId != 0);
}

/// Deletes the report. From an open report, returns to the list.
void WarReportItemContext::Delete() {
    BaseReportContext::Delete();
    if (!_onNavigate) return;
    const auto forms = AppViewModel::Forms();
    if (const auto previous = forms->PreviousForm(); previous && previous->Type() == FormType::MailForm)
        forms->RemovePrevious();
    forms->Open(FormType::MailForm, New<MailState>(MailTab::VantrelReports));
    forms->RemovePrevious();
}

void WarReportItemContext::ShowDetails() {
    AppViewModel::Forms()->Open(FormType::BattleResultForm, New<BattleResultState>(MessageId));
}

}
