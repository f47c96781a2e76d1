/*
 * Fills the tournament panel from the user's data and handles its two buttons. `Refresh` derives
 * the deadline, the flags and the label from the running tournament and the `Massacre` losses, and
 * stores the price in `_price`. `ReviveTroops` later relies on that stored price to choose between
 * paying and a free command, so the label and the click follow the same value.
 */
#include "screens/troops/home/MassacreInfoContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/army/HospitalCommands.h"
#include "model/army/HospitalWrapper.h"
#include "model/army/LossesType.h"
#include "model/army/Troops.h"
#include "model/economy/ShopWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/TournamentStatsType.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/scene/MainSceneManager.h"
#include "services/text/FormatHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(MassacreInfoControlContext, RefreshableContext,
    FIELD(FreeRevivePercent), FIELD(IsMassacreInProgress), FIELD(IsVisible), FIELD(HasLosses), FIELD(Time),
    FIELD(ReviveText), METHOD(ReviveTroops), METHOD(OpenTowersMap))

void MassacreInfoControlContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Quests().QuestStateChanged);
    Subscriber.Enable(user.Hospital().OnLossesChanged);
    // The remaining time shrinks even when neither event above fires, so those two subscriptions
    // alone would leave the countdown stale.
    Subscriber.EnableOnNormalized(user);
}

/// Shows the tournament at the towers (`Massacre` in names). The player can revive troops that were lost in it. This
/// costs gold during the tournament and is free after its end. `Time` is the time until the tournament ends. After the
/// end, it is the time until the lost troops disappear.
void MassacreInfoControlContext::Refresh(const UserReadGuard& user) {
    const auto& losses = user.Hospital();
    const auto tournament =
        user.GlobalEvents().GetFirstTournament(TournamentStatsType::TowerMassacre, /*onlyRunning=*/true);
    // A running tournament takes precedence, even if some losses have their own expiration time.
    // With neither, `end` is empty and the time left falls back to a default `TimeSpan`.
    const auto end =
        tournament ? tournament->TimeDeadline : losses.GetMinExpirationTime(LossesType::Massacre, SceneLayer::All);
    const auto remainingTime = end ? *end - user.Normalization().Time() : TimeSpan();
    FreeRevivePercent.Set(Features()->Hospital->MassacreLossesMainPercents);
    IsMassacreInProgress.Set(tournament != nullptr);
    HasLosses.Set(!losses.IsEmpty(LossesType::Massacre));
    // Reads `HasLosses` back, so it must be set first. A null price means that reviving is free or
    // that there is nothing to revive.
    _price = tournament && HasLosses
                 ? user.Shop().GetResurrectionPrice(*losses.GetLossesByType(LossesType::Massacre), LossesType::Massacre)
                 : nullptr;
    if (_price)
        ReviveText.SetLocalizedValue("forms-hospital-reviveFor", ToInt64(_price->GoldMoney));
    else
        ReviveText.SetLocalizedValue("forms-hospital-revive");
    // Losses alone keep the panel visible. Without losses, a running tournament shows it at 25
    // percent but not at 0, and after the end it is hidden.
    IsVisible.Set(HasLosses || (IsMassacreInProgress && FreeRevivePercent > 0));
    Time.Set(FormatHelper::TimeLeft(remainingTime, DateFormatModes::Full));
}

void MassacreInfoControlContext::ReviveTroops() {
    const auto losses = AppModel::ReadUser().Hospital().GetLossesByType(LossesType::Massacre);
    // With nothing to revive, no command is sent and the form stays open.
    if (losses->IsEmpty()) return;
    constexpr std::optional<bool> NoInsurance = std::nullopt;
    // The price already contains the discount.
    const auto revive = New<BuyResurrectionTypeCmd>(losses, LossesType::Massacre, /*useDiscount=*/false, NoInsurance);
    const auto close = [] { AppViewModel::Forms()->Close(); };
    // Both branches pass on the same command and callback; only the payment differs.
    if (_price)
        Buy(_price, revive, close);
    else
        Do(revive, close);
}

void MassacreInfoControlContext::OpenTowersMap() {
    AppViewModel::Forms()->Close();
    // The map gets the player's own position, not that of a tower.
    const auto own = AppModel::ReadUser().MapPos();
    Service<MainSceneManager>()->OpenMap(MapPosStruct(own), GlobalMapStates::Towers);
}

}
