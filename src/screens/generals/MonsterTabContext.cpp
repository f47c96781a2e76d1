/*
 * Fills the tab of monsters that generals can fight: a sorted list of rows, the energy for attacks
 * and an experience boost. Each Subscribe names the events that bring the shown data up to date.
 * For the tab, Refresh rebuilds the list and then runs RefreshOnNormalized, which computes the
 * energy values, so they come from one place whether the data changed or only time passed. Limits
 * and prices come from the static configuration, the rest from the player's data. The refill
 * methods change no property here; they pass a command or an item to the purchase code.
 */
#include "screens/generals/MonsterTabContext.h"

#include <cmath>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMonsterData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/MonsterCommands.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/heroes/UserMonstersData.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/purchase/ItemPurchase.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(MonsterLocationContext, Context,
    FIELD(Name), FIELD(Level), FIELD(HpLeft), FIELD(HpMax), FIELD(Life), FIELD(HitPrice), FIELD(Avatar),
    METHOD(OnSendGeneral))
VANTREL_TYPE(GeneralsXPBoostContext, RefreshableContext,
    FIELD(GeneralXpBoost), FIELD(BoostEffectDuration), METHOD(OnGetBonusClick))
VANTREL_TYPE(MonsterTabContext, RefreshableContext,
    FIELD(Items), FIELD(DropDownMenu), FIELD(CurrentEnergyPoints), FIELD(MaxEnergyPoints), FIELD(EnergyRefillPrice),
    FIELD(IsEnergyFull), FIELD(IsEnergyAboveMaximum), FIELD(RefillItemsCount), FIELD(KeepsRefillItems),
    FIELD(NextEnergyPointTime), FIELD(XpBoost), METHOD(OnRefill), METHOD(OnRefillByItem))

/// Shows a monster with its remaining hit points and the energy that an attack costs.
void MonsterLocationContext::Set(const Ref<UserMonster>& monster) {
    const auto& data = *StaticData::Current()->MonsterData;
    // OnSendGeneral runs later, on the player's action, and needs this id to name the monster.
    _id = monster->Id;
    Name.Set(LocalizedText::TextOf(data.MonsterTypes[static_cast<int32_t>(monster->MonsterTypeId)]->MonsterName));
    Level.Set(monster->Level);
    HpLeft.Set(static_cast<int32_t>(monster->HpLeft));
    const auto level = data.GetLevelInfo(monster->Level);
    HpMax.Set(level ? static_cast<int32_t>(level->MonsterHitPoints) : 0);
    // This reads the two properties set above, so it must come after them. The cast keeps the
    // fraction: 250 of 1000 points gives 0.25, while integer division would give 0. An unknown
    // level has a maximum of 0 and shows an empty bar instead of dividing by zero.
    Life.Set(HpMax > 0 ? static_cast<double>(HpLeft) / HpMax : 0);
    HitPrice.Set(data.MonsterHitPrice);
    Avatar->Set(monster);
}

void GeneralsXPBoostContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Shows how much more experience the generals get at the moment, in percent, and for how long.
void GeneralsXPBoostContext::Refresh(const UserReadGuard& user) {
    const auto effect = user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::GeneralXPBoost);
    const auto state = effect ? effect->ActiveState : nullptr;
    GeneralXpBoost.Set(state ? state->Power.value_or(0) : 0);
    // The end is compared with the time of the player's normalized data. If that time is 14:20 and
    // the effect lasts until 15:00, 40 minutes are left.
    const auto remainingTime = state ? state->Until - user.Normalization().Time() : TimeSpan();
    BoostEffectDuration.Set(FormatHelper::TimeLeft(remainingTime, DateFormatModes::Full));
}

void GeneralsXPBoostContext::OnGetBonusClick() {
    BuyAndUseItemParamsBuilder::Offer(BuyAndUseItemParamsBuilder::Build(EffectTypeId::GeneralXPBoost));
}

/// The sort orders in the drop-down list.
enum class MonsterOrder : int32_t { ByLevelAscending = 0, ByLevelDescending = 1 };

void MonsterTabContext::Initialize(const UserReadGuard&) {
    // The labels must stay in the order of the MonsterOrder values, because Refresh casts the
    // selected index back to that enum.
    DropDownMenu->SetLocalized(
        {"forms-generalsCenter-sortOrder-byLevelAccending", "forms-generalsCenter-sortOrder-byLevelDeccending"},
        static_cast<int32_t>(MonsterOrder::ByLevelDescending));
    DropDownMenu->OnItemSelected.Subscribe({this, &MonsterTabContext::MarkAsDirty});
}

void MonsterTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Generals().Monsters().OnChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Lists the monsters that are still alive, sorted by their level, and shows the energy for attacks.
void MonsterTabContext::Refresh(const UserReadGuard& user) {
    const bool isDescending = MonsterOrder{DropDownMenu->Index()} == MonsterOrder::ByLevelDescending;
    Items->Set(user.Generals()
                   .Monsters()
                   .Get()
                   .Where([](const Ref<UserMonster>& monster) { return monster->HpLeft > 0; })
                   .OrderBy([isDescending](const Ref<UserMonster>& monster) {
                       // The sort is ascending, so a negated level puts the strongest first:
                       // levels 3, 7, 5 get the keys -3, -7, -5 and are listed as 7, 5, 3.
                       return isDescending ? -monster->Level : monster->Level;
                   }));
    EnergyRefillPrice->SetPrice(StaticData::Current()->MonsterData->EnergyRefillPrice);
    RefreshOnNormalized(user);
}

/// Updates what changes with time: the energy for attacks on monsters, and the time until the next point of energy.
void MonsterTabContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto& data = *StaticData::Current()->MonsterData;
    const auto energy = user.Generals().Monsters().EnergyPoints();
    CurrentEnergyPoints.Set(static_cast<int32_t>(energy));
    MaxEnergyPoints.Set(data.MaxEnergyPoints);
    // Both comparisons use whole points. With a maximum of 10, an energy of 9.9 counts as 9 and
    // isn't full yet, 10 is full, and 12 is also above the maximum.
    IsEnergyFull.Set(CurrentEnergyPoints >= data.MaxEnergyPoints);
    IsEnergyAboveMaximum.Set(CurrentEnergyPoints > data.MaxEnergyPoints);
    RefillItemsCount.Set(user.BlackMarket().GetItemsCount(
        [](const BlackMarketItem& item) { return item.GeneralsEnergyRefillData != nullptr; }));
    // The button for using items stays visible after the last item was used. Otherwise the button for paying would take
    // its place, and the player could tap it by mistake.
    KeepsRefillItems.Set(KeepsRefillItems || RefillItemsCount > 0);
    // The check of the rate also protects the division below from zero.
    const bool isRefilling = !IsEnergyFull && data.EnergyPerHour > 0;
    // At exactly 4 points this gives a whole point, where rounding up would give 0. With 4.75
    // points and 0.5 per hour, 0.25 is missing, which takes half an hour.
    const double missingPart = std::floor(energy) + 1 - energy;  // of the next energy point
    const double hours = isRefilling ? missingPart / data.EnergyPerHour : 0;
    NextEnergyPointTime.Set(
        hours > 0 ? FormatHelper::GetDateTimeString(TimeSpan::FromHours(hours), DateFormatModes::Short) : String(""));
}

void MonsterTabContext::OnRefill() {
    if (IsEnergyFull) return;
    // The purchase gets its own copy of the price, because the original belongs to the
    // configuration that all screens share.
    Buy(StaticData::Current()->MonsterData->EnergyRefillPrice->Clone(), New<RefillEnergyCmd>());
}

// Unlike OnRefill, this doesn't stop at full energy, since items may raise it above the maximum.
// Without a configured item, nothing happens.
void MonsterTabContext::OnRefillByItem() {
    if (const auto item = StaticData::Current()->BlackMarketData->GetType(BlackMarketItemId::GeneralsEnergyRefill))
        ItemPurchase::Use(item);
}

}
