/*
 * Combines the skins on the player's base, the unused skins in boxes, the skins of black market
 * items and the shop's promotions into rows of `TempSkin`. `GetSkins` builds the full list in that
 * order, and `FindOffer` links a skin type to a promotion for the list, for `CanBuy` and for
 * `OpenOffer`. The functions share no state and read the user's data again on each call, so their
 * answers can change between showing a row and tapping it.
 */
#include "screens/market/TemporarySectorSkinHelper.h"

#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/UnitedPrize.h"
#include "model/market/UserPromotionOffer.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/TemporarySkin.h"
#include "model/sector/UserCitySkinData.h"
#include "screens/bank/OfferPacksHelper.h"
#include "screens/forms/BankStates.h"
#include "screens/forms/MarketStates.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

using Skin = Ref<const TemporarySkin>;

// Both ids must match, so two skins with the same type but different templates stay separate rows.
// A null skin matches nothing, not even another null.
static bool IsSame(const Skin& first, const Skin& second) {
    return first && second && first->SkinTemplateId == second->SkinTemplateId &&
           first->SkinTypeId == second->SkinTypeId;
}

// Only the items with these three ids are considered, so a skin sold through another item doesn't
// appear among the skins that the player lacks. Items that are missing or carry no skin data are
// skipped.
static List<Skin> GetAllTemporarySkins() {
    using enum BlackMarketItemId;
    auto skins = List<Skin>::New();
    for (const auto id : {TemporarySectorSkin1Day, TemporarySectorSkin7Day, TemporarySectorSkin7Day2})
        if (const auto item = StaticData::Current()->BlackMarketData->GetType(id); item && item->TemporarySkinData)
            skins.Add(item->TemporarySkinData);
    return skins;
}

// Callers read `box->Skin` without a check, so boxes without a skin are dropped here. A null list
// becomes an empty one.
static List<Ref<TemporarySkinBox>> GetBoxes(const UserReadGuard& user) {
    const auto boxes = user.Sector().GetTemporarySkinBoxes();
    return boxes ? boxes.Where([](const auto& box) { return box->Skin != nullptr; })
                 : List<Ref<TemporarySkinBox>>::New();
}

List<TempSkin> TemporarySectorSkinHelper::GetBoughtSkins(const UserReadGuard& user) {
    return GetBoxes(user).Select([](const auto& box) { return TempSkin{.Skin = box->Skin, .Count = box->Count}; });
}

/// Returns the active skin first, then the skins that the player owns but hasn't used yet, and then skins that the
/// player doesn't have. The shop may have an offer with these. Skins that last only a day are left out, unless the
/// player has one or the list would be empty.
List<TempSkin> TemporarySectorSkinHelper::GetSkins(const UserReadGuard& user) {
    auto skins = List<TempSkin>::New();
    auto stored = GetBoughtSkins(user);
    const auto data = user.Sector().TempSkinData();
    if (const auto active = data ? data->CurrentActiveSkin : nullptr) {
        const auto isActive = [&](const TempSkin& each) { return IsSame(each.Skin, active); };
        // The active skin's row also counts its unused copies. For example, boxes with 1 and 2
        // copies of it give a count of 3. The sum must be taken before these boxes are removed
        // from `stored` below, and the removal keeps the skin from being listed twice.
        skins.Add({.Skin = active,
                   .Count = static_cast<int32_t>(stored.Where(isActive).Sum(&TempSkin::Count)),
                   .IsActive = true});
        stored.RemoveAll(isActive);
    }
    skins.AddRange(stored);
    const auto addOthers = [&](double longerThanSeconds) {
        for (const auto& skin : GetAllTemporarySkins()) {
            // The comparison is strict: a skin of exactly 86400 seconds fails the limit of one
            // day, while one of 604800 seconds passes. A skin without effect info fails with
            // either limit.
            const bool isLongEnough = skin->SkinEffectInfo && skin->SkinEffectInfo->TimeSeconds > longerThanSeconds;
            if (!isLongEnough || skins.Any([&](const TempSkin& each) { return IsSame(each.Skin, skin); })) continue;
            skins.Add({.Skin = skin, .HasBankOffer = FindOffer(user, skin->SkinTypeId) != nullptr});
        }
    };
    constexpr double DaySeconds = 24 * 60 * 60;
    addOthers(DaySeconds);
    // With a limit of 0, a skin of 86400 seconds passes too.
    if (skins.Count() == 0) addOthers(0);
    return skins;
}

/// Returns true if the offer contains this skin, either directly or inside an item.
static bool HasSkin(const UserPromotionOffer& offer, int32_t typeId) {
    const auto prize = offer.Prize ? offer.Prize->ToUserPrize() : nullptr;
    if (!prize) return false;
    // Only the type is compared here, not the template as in `IsSame`, so an offer matches
    // whichever template of the skin it contains.
    const auto isThisSkin = [typeId](const Skin& skin) { return skin && skin->SkinTypeId == typeId; };
    if (prize->TemporarySkins && prize->TemporarySkins.Any(isThisSkin)) return true;
    return prize->BlackMarketItems && prize->BlackMarketItems.Any([&](const auto& each) {
        const auto item = StaticData::Current()->BlackMarketData->GetType(each.Key);
        return item && isThisSkin(item->TemporarySkinData);
    });
}

// If several promotions contain the skin, the first one in the filtered list wins.
Ref<UserPromotionOffer> TemporarySectorSkinHelper::FindOffer(const UserReadGuard& user, int32_t skinTypeId) {
    return OfferPacksHelper::GetFilteredPromotions(user).FirstOrDefault(
        [skinTypeId](const auto& offer) { return HasSkin(*offer, skinTypeId); });
}

bool TemporarySectorSkinHelper::CanBuy(const UserReadGuard& user, int32_t skinTypeId) {
    return !user.Sector().HasActiveSkin() &&
           !GetBoxes(user).Any([skinTypeId](const auto& box) { return box->Skin->SkinTypeId == skinTypeId; }) &&
           FindOffer(user, skinTypeId);
}

void TemporarySectorSkinHelper::OpenOffer(int32_t skinTypeId) {
    const auto user = AppModel::ReadUser();
    // The offer is searched again, because it may have gone since the button was shown. In that
    // case nothing opens.
    if (const auto offer = FindOffer(user, skinTypeId))
        AppViewModel::Forms()->Open(New<BankState>(UserRef(user, offer)));
}

// The effect that stands for the skin itself is excluded, so this returns true only for the other
// effects with the skin as their source.
bool TemporarySectorSkinHelper::IsBroughtBySkin(const EffectItem& effect) {
    return effect.TypeId != EffectTypeId::TemporarySectorSkin && effect.Source == EffectSource::TemporarySector;
}

// Sets only `Skin`, and the other fields of the state keep their defaults. A null skin opens
// nothing, because the form reads the skin's type when there is no note.
void TemporarySectorSkinHelper::OpenTemporarySkinInfoForm(const Ref<const TemporarySkin>& skin) {
    if (!skin) return;
    const auto state = New<TemporarySkinInfoState>();
    state->Skin = skin;
    AppViewModel::Forms()->Open(state);
}

}
