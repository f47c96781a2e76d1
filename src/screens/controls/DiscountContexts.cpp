/*
 * Finds the active discounts of the requested types and shows them with a countdown. `Set` only
 * stores its input and marks the context as dirty, and `Refresh` then does the work with the
 * player's data. The base class collects the discounts and hands them to `FillInfo`, where the
 * derived classes fill their `DiscountInfoContext` children. When a child's time runs out, it
 * calls back its owner, which becomes dirty and searches again.
 */
#include "screens/controls/DiscountContexts.h"

#include "base/Register.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEvent.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/StaticDiscounts.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(DiscountInfoContext, RefreshableContext, FIELD(Title), FIELD(DiscountValue), FIELD(Time), FIELD(ShowTime))
VANTREL_TYPE(DiscountBaseContext, RefreshableContext, FIELD(HasDiscount), FIELD(SeveralDiscountsActive))
VANTREL_TYPE(DiscountSimpleContext, DiscountBaseContext, FIELD(Discount))
VANTREL_TYPE(DiscountTabContext, DiscountBaseContext, FIELD(Discounts))

void DiscountInfoContext::Set(const State& state) {
    _discount = state.Discount;
    _onExpire = state.OnDiscountExpire;
    ShowTime.Set(state.ShowTime);
    // Subscribing again is necessary, because `RefreshOnNormalized` ends the subscription when a
    // discount expires. Without it, the countdown of the next discount would stand still.
    MarkAsDirtyAndResubscribe();
}

void DiscountInfoContext::Subscribe(const UserReadGuard& user) { Subscriber.EnableOnNormalized(user); }

void DiscountInfoContext::Refresh(const UserReadGuard& user) {
    if (!_discount) return;
    DiscountValue.SetFormat("-{0}", Localized("forms-global-variableWithPercentage", _discount->Value));
    const auto& texts = _discount->Event->GlobalEventStaticDiscountData;
    // `DiscountValue` must be set before this, because the title contains it. An event without
    // texts gives an empty name.
    Title.SetLocalizedValue("controls-discountInfoContext-discountFormat",
                            texts ? LocalizedText::TextOf(texts->ActiveEventText) : String(""), DiscountValue.Value());
    ShowTimeLeft(user);
}

bool DiscountInfoContext::ShowTimeLeft(const UserReadGuard& user) {
    const auto remainingTime = _discount->ExpirationTime - user.Normalization().Time();
    if (remainingTime < TimeSpan()) return false;
    Time.Set(FormatHelper::GetDateTimeString(remainingTime, DateFormatModes::Full));
    return true;
}

void DiscountInfoContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (!_discount || ShowTimeLeft(user)) return;
    // The subscription ends before the callback runs, so the callback is invoked once per
    // discount. If it leads to a new `Set`, the subscription made there isn't cancelled
    // afterwards.
    Subscriber.DisableOnNormalized();
    _onExpire.SafeInvoke();
}

void DiscountBaseContext::Set(const List<StaticDiscountTypeId>& types) {
    _types = types;
    MarkAsDirty();
}

/// Finds the active discounts of the types in `_types`. Leaves out the discount for troops until the player's level is
/// high enough to buy them.
void DiscountBaseContext::Refresh(const UserReadGuard& user) {
    auto found = List<DiscountInfo>::New();
    const auto discounts = user.GlobalEvents().StaticDiscounts;
    const bool sellsTroops =
        user.Experience().Level() >= StaticData::Current()->BlackMarketData->TroopsMinimalUserLevel;
    if (_types)
        for (const auto type : _types) {
            if (type == StaticDiscountTypeId::BlackMarketTroops && !sellsTroops) continue;
            if (const auto discount = discounts->Get(type)) found.Add(DiscountInfo{discount, type});
        }
    // This must be set before `FillInfo`, because `DiscountTabContext` reads it there. It counts
    // what was found before `DiscountSimpleContext` filters further, so it can be true although
    // only one discount is shown.
    SeveralDiscountsActive.Set(found.Count() > 1);
    _runningCount = discounts->CountRunning();  // RefreshOnNormalized() compares it to notice changes
    FillInfo(user, found);
}

void DiscountBaseContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (user.GlobalEvents().StaticDiscounts->CountRunning() != _runningCount) MarkAsDirty();
}

void DiscountSimpleContext::Set(const List<StaticDiscountTypeId>& types,
                                std::optional<StaticDiscountTypeId> selectedType) {
    // The selection is stored first, because the base class marks the context as dirty and
    // `FillInfo` reads `_selectedType`.
    _selectedType = selectedType;
    DiscountBaseContext::Set(types);
}

/// Shows the highest of the active discounts. If `_selectedType` has a value, considers only discounts of this type.
/// `FutureResurrection` is a discount on reviving troops of the city of the future. So it is ignored until the player
/// has access to this city.
void DiscountSimpleContext::FillInfo(const UserReadGuard& user, const List<DiscountInfo>& discounts) {
    Ref<const vantrel::Discount> best;
    for (const auto& [discount, type] : discounts) {
        if (type == StaticDiscountTypeId::FutureResurrection && !user.FutureCity().FutureCityAvailable()) continue;
        const bool isSelected = !_selectedType || *_selectedType == type;
        // With equal values the earlier type in the list wins: of 20, 30 and 30 the second is
        // shown.
        if (isSelected && (!best || discount->Value > best->Value)) best = discount;
    }
    HasDiscount.Set(best != nullptr);
    Discount->Set({.Discount = best, .OnDiscountExpire = {this, &DiscountSimpleContext::MarkAsDirty}});
}

void DiscountTabContext::FillInfo(const UserReadGuard& user, const List<DiscountInfo>& discounts) {
    Discounts->Set(discounts.Select([this](const DiscountInfo& info) {
        // The time is hidden if there are several discounts. The countdown still runs then, so the
        // expiry callback works in both cases.
        return DiscountInfoContext::State{
            info.Discount, {this, &DiscountTabContext::MarkAsDirty}, !SeveralDiscountsActive};
    }));
    HasDiscount.Set(Discounts->Count() > 0);
}

}
