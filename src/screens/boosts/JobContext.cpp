#include "screens/boosts/JobContext.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/boosts/BoostsHelper.h"
#include "screens/boosts/JobCmd.h"
#include "screens/forms/MarketStates.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(JobContext, RefreshableContext,
    FIELD(IsRunning), FIELD(TimeLeft), FIELD(Progress), FIELD(CanBoost), FIELD(BoostText), FIELD(BoostCost),
    FIELD(BoostCurrency), FIELD(IsFree), FIELD(AsksForHelp), FIELD(Meaning), FIELD(FreeIn),
    FIELD(IsSoonFree), FIELD(PriceKind), METHOD(OnBoostClick))

void JobCmd::Execute() {
    Begin();
    if (_job->IsRunning(AppModel::ReadUser()))
        _send(Ref(this));
    else
        End(/*isOk=*/true);
}

JobContext::JobContext() : JobContext(Ways::All, DateFormatModes::Short) {}

void JobContext::Set(const UserReadGuard& user, const Ref<BoostState>& job) {
    const bool isSame = job && _job ? job->IsSame(*_job) : job == _job;
    _job = job;
    if (!isSame) {
        ShowAnother();             // the button no longer waits for a command of the previous job
        Meaning.Set(Meaning + 1);  // a tap now affects another job, so the view ignores quick further taps
    }
    Refresh(user);
    MarkAsDirtyAndResubscribe();
}

void JobContext::Subscribe(const UserReadGuard& user) {
    if (!_job) return;
    Subscriber.EnableOnNormalized(user);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.Enable(user.Alliance().Help().OnChanged);
    _job->Subscribe(user, Subscriber);
}

void JobContext::Refresh(const UserReadGuard& user) {
    IsRunning.Set(_job && _job->IsRunning(user));
    _remainingTime = IsRunning ? _job->GetLeftTime(user) : std::nullopt;
    const bool isOver = _remainingTime && _remainingTime->TotalSeconds() <= 1;
    if (isOver) _remainingTime = std::nullopt;
    TimeLeft.Set(_remainingTime ? FormatHelper::GetDateTimeString(*_remainingTime, _time) : String(""));
    // If the player finishes the job early, it still counts as running until the server has answered. GetProgress()
    // returns null during this time, so show a full bar.
    Progress.Set(IsRunning ? static_cast<float>(_job->GetProgress(user).value_or(isOver ? 1 : 0)) : 0);
    ShowBoost(user);
}

/// Returns what the button for speeding up a job does. This is the first of these actions that is possible: finish the
/// job for free, ask the alliance for help, use items, or pay. If `offersAllWays` is false, the button only finishes
/// the job for free or for a payment. `price` is empty if the job is free now, and null if the player can't finish it
/// by a payment.
static BoostTypes ChooseButtonAction(const UserReadGuard& user, const BoostState& job, const Ref<Resources>& price,
                                     bool offersAllWays) {
    const bool isFree = price && !price->GreaterAny(0);
    if (isFree) return BoostTypes::FreeBoost;
    if (!offersAllWays) return BoostTypes::BoostWithCrystals;
    // Only players with a consulate can ask for help, but players can join an alliance without one.
    const bool hasConsulate = user.Sector().HasActiveBuilding(BuildingTypeId::BuildingIdConsulate);
    if (hasConsulate && job.CanAskForHelp(user)) return BoostTypes::HelpRequest;
    const bool offersItems = !price || job.HasItems(user) || job.GetScrewsPrice(user) > 0;
    // `BoostWithItems` opens the job's screen, where the player can choose between items, screws and gold.
    // `BoostWithCrystals` pays immediately.
    return offersItems ? BoostTypes::BoostWithItems : BoostTypes::BoostWithCrystals;
}

/// Shows the button for speeding up the job, with its text and its price. Below, shows the time until the player can
/// finish the job for free.
void JobContext::ShowBoost(const UserReadGuard& user) {
    const bool isBoostable = IsRunning && _job->CanBoost(user);
    _price = isBoostable ? _job->GetPrice(user) : nullptr;
    // Show the button if the player can pay for the job. If not, items or the alliance's help may still speed up the
    // job, but only the mode `Ways::All` offers them.
    CanBoost.Set(_price || (_ways == Ways::All && isBoostable));
    const auto previousAction = _buttonAction;
    _buttonAction = CanBoost ? ChooseButtonAction(user, *_job, _price, /*offersAllWays=*/_ways == Ways::All)
                             : BoostTypes::BoostWithCrystals;
    // If a tap on the button now does something else than before, change `Meaning`. The view then ignores quick further
    // taps, so that the player doesn't pay by mistake.
    if (_buttonAction != previousAction) Meaning.Set(Meaning + 1);
    const bool costsGold = _price && _buttonAction == BoostTypes::BoostWithCrystals;
    if (_buttonAction == BoostTypes::BoostWithItems)
        BoostText.SetLocalizedValue("forms-boost-header");
    else
        BoostText.Set(BoostsHelper::GetBoostButtonText(_buttonAction));
    BoostCost.Set(costsGold ? ToInt32(_price->Clone()->Ceiling()->GetAny()) : 0);  // the price has only one resource
    BoostCurrency.Set(costsGold ? vantrel::ToString(_price->GetResourceTypeId()) : String(""));
    IsFree.Set(_buttonAction == BoostTypes::FreeBoost);
    AsksForHelp.Set(_buttonAction == BoostTypes::HelpRequest);
    const auto timeUntilFree = _price && !IsFree && _job->BecomesFree()
                                   ? BoostsHelper::GetBoostLeftTime(user, _job->GetLeftTime(user))
                                   : TimeSpan();
    FreeIn.Set(FormatHelper::TimeLeft(timeUntilFree, _time));
    IsSoonFree.Set(timeUntilFree > TimeSpan() && BoostsHelper::IsSoonFree(user, *_job->GetLeftTime(user)));
    constexpr int32_t NoGold = 0, Gold = 1, GoldAlthoughSoonFree = 2;
    const int32_t goldKind = IsSoonFree ? GoldAlthoughSoonFree : Gold;
    PriceKind.Set(costsGold ? goldKind : NoGold);
}

/// Speeds up the job in the way that the button shows: finishes it for free, asks the alliance for help, opens the
/// screen with items, or pays gold.
void JobContext::OnBoostClick() {
    if (!CanBoost || IsBusy) return;
    const Ref self(this);  // `OnTapped` may close the popup that contains this object
    OnTapped.SafeInvoke();
    switch (_buttonAction) {
    case BoostTypes::FreeBoost: Do(_job->Boost()); break;
    case BoostTypes::HelpRequest: Do(_job->AskForHelp()); break;
    case BoostTypes::BoostWithItems: return UseItems();
    case BoostTypes::BoostWithCrystals: return Buy(_price, _job->Boost());
    }
}

/// Opens the screen where the player can use items. If only items can speed up the job and the player has none, offers
/// to open the shop instead.
void JobContext::UseItems() {
    const auto offer = _job->GetOffer(AppModel::ReadUser());
    if (offer == "") return BoostsHelper::OpenBoostForm(_job);
    const auto openShop = [](const Ref<BoostState>& job) {
        const auto category = job->Shop(AppModel::ReadUser());
        AppViewModel::Forms()->Open(FormType::BlackMarketForm, New<BlackMarketState>(category));
    };
    Ask(Suggestion(offer, Localized("forms-boost-buyBoosts")), openShop, _job);
}

}
