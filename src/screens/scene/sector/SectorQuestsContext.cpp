#include "screens/scene/sector/SectorQuestsContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticDailyQuestData.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/VipWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/PeriodicQuestWrapper.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/settings/ClientSettings.h"
#include "model/settings/FeatureSettings.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/FormOpener.h"
#include "screens/quests/QuestsHelper.h"
#include "services/text/FormatHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

VANTREL_TYPE(SectorQuestContext, Context,
             FIELD(IsLocked), FIELD(IsQuestAvailable), FIELD(IsCompletedAvailable), FIELD(IsInProgress),
             FIELD(TimerText), METHOD(Click))
VANTREL_TYPE(SectorQuestsContext, RefreshableContext, FIELD(Alliance), FIELD(Vip), FIELD(Daily))
VANTREL_TYPE(SectorPeriodicalQuestsContext, RefreshableContext,
    FIELD(Ship), FIELD(IsQuestsExists), FIELD(IsAnyQuestComplete), METHOD(HarborClick), METHOD(ClickerClick))

/// Shows whether quests of this kind are locked, available, running or completed. If several quests are running, stores
/// in `_countdownEnd` when the first of them ends.
void SectorQuestContext::Set(bool isLocked, const List<Ref<QuestState>>& quests) {
    IsLocked.Set(isLocked);
    _countdownEnd = std::nullopt;
    bool isCompleted = false;
    for (const auto& quest : quests) {
        if (quest->StateId == QuestStateId::Completed) isCompleted = true;
        const auto& deadline = quest->TimeDeadline;
        if (quest->StateId != QuestStateId::InProgress || !deadline) continue;
        if (!_countdownEnd || *deadline < *_countdownEnd) _countdownEnd = deadline;
    }
    IsQuestAvailable.Set(!isLocked && quests.Count() > 0);
    IsCompletedAvailable.Set(!isLocked && isCompleted);
    _hasRunningQuest = !isLocked && _countdownEnd;
}

/// The time that the helicopter needs to land. This is the length of the animation `Sector/Helicopter/Landing`.
static constexpr double LandingSeconds = 3;

/// Updates the countdown on the helicopter pad. This is the time until the first running quest ends. If no quest is
/// running, it is the time until new quests arrive.
void SectorQuestContext::ShowTime(const UserReadGuard& user) {
    if (IsLocked) {
        IsInProgress.Set(false);
        return;
    }
    if (!_countdownEnd) _countdownEnd = user.Quests().GetNextDailyQuestsTime();
    const auto left = _countdownEnd ? *_countdownEnd - user.Normalization().Time() : TimeSpan();
    // The helicopter is away while a quest is running. It returns early enough to land before the quest ends.
    IsInProgress.Set(_hasRunningQuest && left.TotalSeconds() > LandingSeconds);
    TimerText.Set(FormatHelper::TimeLeft(left, DateFormatModes::Short));
}

void SectorQuestContext::Click() {
    if (AppModel::ReadUser().Quests().DailyQuestData())
        Service<IFormOpener>()->OpenDailyQuestsForm(_kind);
    else
        ShowMessage(QuestsHelper::GetDailyQuestsObstacle(), Features()->DailyQuestsRequiredLevel);
}

SectorQuestsContext::SectorQuestsContext()
    : Alliance(DailyQuestKind::Alliance), Vip(DailyQuestKind::Vip), Daily(DailyQuestKind::Daily) {}

void SectorQuestsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableOnNormalized(user);
    Subscriber.Enable(user.Quests().StatesChanged);
    Subscriber.Enable(user.Experience().OnLevelChanged);
    // Changes of the alliance or of the VIP status can lock or unlock quests.
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.Vip().VipActiveStateChanged);
}

/// There are three kinds of daily quests: for members of an alliance, for VIP players, and for everyone. Each kind has
/// a helicopter pad in the base. Gives each pad the quests of its kind.
void SectorQuestsContext::Refresh(const UserReadGuard& user) {
    const auto& quests = user.Quests();
    const bool hasData = quests.DailyQuestData() != nullptr;
    const auto all = hasData ? quests.GetSortedDailyQuests() : List<Ref<QuestState>>::New();
    const auto isAlliance = [&](const auto& state) { return quests.IsDailyAllianceState(*state); };
    const auto isVip = [&](const auto& state) { return !isAlliance(state) && quests.IsDailyVipState(*state); };
    const bool isAllianceLocked = !hasData || !user.Alliance().HasAlliance();
    const bool isVipLocked = !hasData || !user.Vip().ActiveState();
    Alliance->Set(isAllianceLocked, all.Where(isAlliance));
    Vip->Set(isVipLocked, all.Where(isVip));
    Daily->Set(!hasData, all.Where([&](const auto& state) { return !isAlliance(state) && !isVip(state); }));
    RefreshOnNormalized(user);  // shows the remaining times
}

void SectorQuestsContext::RefreshOnNormalized(const UserReadGuard& user) {
    for (auto* kind : {&*Alliance, &*Vip, &*Daily}) kind->ShowTime(user);
}

// Daily, weekly and monthly quests.

void SectorPeriodicalQuestsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Quests().StatesChanged);
}

/// A ship brings the periodic quests for today, and leaves when the player has completed all of them. The player sees
/// the ship arrive when new quests come, and at the first start of the game each day. At other times, a ship that isn't
/// away is already in port.
void SectorPeriodicalQuestsContext::Refresh(const UserReadGuard& user) {
    const auto& quests = user.PeriodicQuests();
    const bool exists = quests.HasPeriodicQuests();
    IsQuestsExists.Set(exists && !quests.IsAllGroupQuestsClosed());
    IsAnyQuestComplete.Set(exists && quests.GetAllGroupsCompletedQuestsCount() > 0);
    const bool hasDailyQuests = exists && !quests.IsPerformPackExistsAndComplete(PeriodicQuestGroupId::Daily);
    const auto isArriving = [&] {
        switch (ShipState{Ship.Value()}) {
        case ShipState::Unknown: return user.Stats().IsFirstSignInToday();  // at the start of the game
        case ShipState::InPort: return false;
        default: return true;  // the ship was away until now, or is still arriving
        }
    };
    auto state = ShipState::Away;
    if (hasDailyQuests) state = isArriving() ? ShipState::Arriving : ShipState::InPort;
    Ship.Set(state);
}

/// Called when the player leaves the base. An arriving ship is in port from now on. Otherwise the player would see it
/// arrive again after each return to the base.
void SectorPeriodicalQuestsContext::OnDisabled() {
    if (Ship == ShipState::Arriving) Ship.Set(ShipState::InPort);
}

/// Opens the periodic quests for today. Players get such quests only from a certain level. Below it, shows a message
/// with the required level instead.
void SectorPeriodicalQuestsContext::HarborClick() {
    const auto user = AppModel::ReadUser();
    const auto& settings = *Features()->PeriodicQuests;
    if (user.PeriodicQuests().HasPeriodicQuests())
        Service<IFormOpener>()->OpenPeriodicQuestsForm(static_cast<int32_t>(PeriodicQuestGroupId::Daily));
    else if (settings.Enabled && user.Experience().Level() < settings.MinRequiredUserLevel)
        ShowMessage("mainScene-harbourOpensAt", settings.MinRequiredUserLevel);
}

void SectorPeriodicalQuestsContext::ClickerClick() {
    if (AppModel::ReadUser().PeriodicQuests().HasPeriodicQuests()) Service<IFormOpener>()->OpenPeriodicQuestsForm();
}

}
