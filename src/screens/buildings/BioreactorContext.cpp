#include "screens/buildings/BioreactorContext.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/config/StaticResourcesConversionData.h"
#include "model/economy/ResourcesConversionWrapper.h"
#include "model/economy/StartResourceConversionJobCmd.h"
#include "model/economy/UserResourcesConversionData.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"

namespace vantrel {

VANTREL_TYPE(ConversionItemContext, RefreshableContext,
    FIELD(RequiredResources), FIELD(BiochipsDonateCounter), FIELD(DonateTime), FIELD(DisableItem), FIELD(Hindrance),
    FIELD(IsConverting), FIELD(ConversionProgress), FIELD(ConversionTime), METHOD(OnDonateClick))
VANTREL_TYPE(BioreactorContext, FormContextBase,
    FIELD(BiochipsCounterTotal), FIELD(Quantity), FIELD(RequiredResources), FIELD(BiochipsGained),
    FIELD(ReactionIsUnavailable), FIELD(Message), FIELD(Items), METHOD(OnImmediateGetClick))

/// Asks for a confirmation and then calls `start`, which starts the conversion. If resources are missing, first offers
/// to buy them. `AlwaysAsks` is true because a conversion uses many resources. Without it, purchases that cost no gold
/// need no confirmation.
static void ConfirmConversion(const ResourcesConversionJobType& type, int32_t count, const Action<>& start) {
    const auto price = Resources::Scale(*type.InResources, count);
    if (MiniBankHelper::TryOpenMissingResourcesPopup(price, MissingResourcesMode::ResourcesPacksOffers, start)) return;
    MiniBankHelper::ValidatePurchase(
        {.Price = price,
         .OnOkCallback = start,
         .DescriptionText = Localized("form-bioreactor-confirmation", type.OutResources->Biochips * count),
         .AlwaysAsks = true});
}

void ConversionItemContext::Set(const Ref<const ResourcesConversionJobType>& type) {
    _type = type;
    BiochipsDonateCounter.Set(type->OutResources->Biochips);
    RequiredResources->SetPrice(type->InResources);
    MarkAsDirty();
}

void ConversionItemContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.ResourcesConversion().ResourcesConversionJobChanged);
}

/// Shows how long the conversion takes (`DonateTime`) and whether it can start. While this conversion is running, shows
/// its progress and updates it regularly.
void ConversionItemContext::Refresh(const UserReadGuard& user) {
    if (!_type) return;
    const auto formatTime = [](TimeSpan time) {
        return FormatHelper::GetDateTimeString(time, DateFormatModes::Short, {.LongNames = true});
    };
    DonateTime.Set(formatTime(user.ResourcesConversion().GetJobDuration(*_type)));
    const auto job = user.ResourcesConversion().CurrentJob();
    DisableItem.Set(job || !StartResourceConversionJobCmd::HasRoom(user, *_type, /*scale=*/1));
    const bool isRunning = job && job->TypeId == _type->Id && job->ConversionStartTime && job->ConversionFinishTime;
    IsConverting.Set(isRunning);
    if (!DisableItem || isRunning)
        Hindrance.Set("");
    else
        Hindrance.SetLocalizedValue(job ? "form-bioreactor-busy" : "form-bioreactor-noRoom");
    // If the conversion isn't running, there is no progress to show. So stop the regular updates.
    if (!isRunning) return Subscriber.DisableOnNormalized();
    const auto remainingTime = std::max(*job->ConversionFinishTime - user.Normalization().Time(), TimeSpan());
    const auto totalTime = *job->ConversionFinishTime - *job->ConversionStartTime;
    ConversionTime.Set(formatTime(remainingTime));
    ConversionProgress.Set(
        totalTime > TimeSpan() ? static_cast<float>(1 - remainingTime.TotalSeconds() / totalTime.TotalSeconds()) : 1);
    Subscriber.EnableOnNormalized(user);
}

void ConversionItemContext::OnDonateClick() {
    if (_type && !DisableItem) ConfirmConversion(*_type, 1, DoLater(New<StartResourceConversionJobCmd>(_type->Id, 1)));
}

BioreactorContext::BioreactorContext() { Quantity->OnSelectedValueChanged.Subscribe(_onQuantity); }

void BioreactorContext::Initialize(const UserReadGuard& user) {
    ShowImmediate(user);
    Quantity->SetMaxQuantity();
}

void BioreactorContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableOnNormalized(user);
    Subscriber.Enable(user.ResourcesConversion().ResourcesConversionJobChanged);
}

/// Returns the conversion that takes no time but costs gold. Returns null if the game has none.
static Ref<const ResourcesConversionJobType> GetImmediateType() {
    const auto& data = StaticData::Current()->ResourcesConversionData;
    return data ? data->GetType(StaticResourcesConversionData::GoldMoneyJobTypeId) : nullptr;
}

/// Shows the player's biochips, the immediate conversion and the list of slow conversions.
void BioreactorContext::Refresh(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("form-bioreactor-title");
    HelpText.SetLocalizedValue("form-bioreactor-help");
    const auto& data = StaticData::Current()->ResourcesConversionData;
    if (!data || !data->ConversionJobTypes) return;
    BiochipsCounterTotal.Set(std::floor(user.Resources().Raw()->Biochips));
    ShowImmediate(user);
    const auto job = user.ResourcesConversion().CurrentJob();
    // The running conversion is first in the list. The others are sorted by the number of biochips that they produce.
    Items->Set(data->ConversionJobTypes
                   .Where([](const auto& type) {
                       return type->DurationHours.value_or(0) > 0 && type->OutResources->Biochips > 0;
                   })
                   .OrderBy([&](const auto& type) {
                       return job && type->Id == job->TypeId ? 0 : type->OutResources->Biochips;
                   }));
}

/// Shows whether the player can convert resources immediately, and how many biochips are possible. The player can only
/// convert whole batches. The configuration of the conversion (`type`) describes one batch.
void BioreactorContext::ShowImmediate(const UserReadGuard& user) {
    const auto type = GetImmediateType();
    if (!type || type->OutResources->Biochips <= 0) {
        ReactionIsUnavailable.Set(true);
        return Quantity->Set(0);
    }
    const auto& owned = *user.Resources().Raw();
    const auto job = user.ResourcesConversion().CurrentJob();
    // Keep room for the biochips that the running slow conversion will produce.
    const double expectedBiochips = job && job->OutResources ? job->OutResources->Biochips : 0;
    const double room = user.Resources().ResourcesLimit->Biochips - owned.Biochips - expectedBiochips;
    const double batchesThatFit = std::max(room / type->OutResources->Biochips, 0.0);
    // The player's titanite and uranium limit the number of batches.
    double possibleBatches = batchesThatFit;
    for (const auto resource : {&Resources::Titanite, &Resources::Uranium}) {
        const double neededAmount = (*type->InResources).*resource;
        if (neededAmount > 0) possibleBatches = std::min(possibleBatches, owned.*resource / neededAmount);
    }

    // The player must own the gold for one batch. If gold is missing for further batches, the game offers to buy it, so
    // gold doesn't limit their number.
    const bool lacksGold = owned.GoldMoney < type->InResources->GoldMoney;
    // `batchesThatFit` is only about biochips. A conversion can also produce other resources, which need room too.
    const bool isStoreFull = !StartResourceConversionJobCmd::HasRoom(user, *type, /*scale=*/1);
    ReactionIsUnavailable.Set(possibleBatches < 1 || isStoreFull || lacksGold);
    if (batchesThatFit < 1)
        Message.SetLocalizedValue("form-bioreactor-immediateConvertation-OverflowText");
    else if (isStoreFull)
        Message.SetLocalizedValue("form-bioreactor-noRoom");
    else if (ReactionIsUnavailable)
        Message.SetLocalizedValue("form-bioreactor-immediateConvertation-notEnoughResources",
                                  type->InResources->Titanite, type->InResources->Uranium,
                                  type->InResources->GoldMoney);
    else
        Message.Set("");
    Quantity->Unit = std::max(static_cast<int32_t>(type->OutResources->Biochips), 1);
    constexpr double MaximumBatches = 1e6;  // keeps the result in the range of an int
    const double batches = std::floor(std::min(possibleBatches, MaximumBatches));
    Quantity->SetRange(Quantity->Unit, static_cast<int32_t>(batches * type->OutResources->Biochips));
    ShowPrice();
}

int32_t BioreactorContext::GetBatchesCount(const ResourcesConversionJobType& type) const {
    return static_cast<int32_t>(Quantity->Value() / type.OutResources->Biochips);
}

void BioreactorContext::ShowPrice() {
    const auto type = GetImmediateType();
    if (!type || type->OutResources->Biochips <= 0) return;
    RequiredResources->SetPrice(Resources::Scale(*type->InResources, GetBatchesCount(*type)));
    BiochipsGained.Set(type->OutResources->Biochips * GetBatchesCount(*type));
}

void BioreactorContext::OnImmediateGetClick() {
    const auto type = GetImmediateType();
    const int32_t count = type && !ReactionIsUnavailable ? GetBatchesCount(*type) : 0;
    if (count > 0) ConfirmConversion(*type, count, DoLater(New<StartResourceConversionJobCmd>(type->Id, count)));
}

}
