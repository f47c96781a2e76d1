/*
 * Decides when a player can use a shield or a teleport, and supplies the texts for the teleport
 * popups. The shield functions rest on one table that links items to effects: an item leads to its
 * effect, and the effect leads to all items that grant it. The result is combined with the shop's
 * offer, the player's stock and the state of the base on the map. The teleport checks also tell
 * the player the reason when they refuse, so calling them can open a message or a popup.
 * `CheckTeleportItemUse` runs these checks in a fixed order and stops at the first refusal.
 */
#include "screens/boosts/ShieldHelper.h"

#include <span>

#include "base/Exception.h"
#include "core/AppModel.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/MapWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/FeatureStates.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

namespace {

using enum BlackMarketItemId;

struct Shield {
    BlackMarketItemId item;
    EffectTypeId effect;
};
// Links each shield item to its effect. Several items share one effect and differ in duration or
// variant. An item that isn't listed here is no shield for `GetEffectType`, and `HasSimilarItem`
// doesn't find it in the player's stock.
constexpr Shield Shields[] = {
    {EffectUserFullProtection8H, EffectTypeId::UserFullProtection},
    {EffectUserFullProtection8HBlack, EffectTypeId::UserFullProtection},
    {EffectUserFullProtection1D, EffectTypeId::UserFullProtection},
    {EffectUserFullProtection3D, EffectTypeId::UserFullProtection},
    {EffectUserFullProtection5D, EffectTypeId::UserFullProtection},
    {EffectUserProtectionIntelligence1D, EffectTypeId::UserProtectionIntelligence},
    {EffectUserProtectionIntelligence1DBlack, EffectTypeId::UserProtectionIntelligence},
    {EffectUserProtectionIntelligence3D, EffectTypeId::UserProtectionIntelligence},
};

}

EffectTypeId ShieldHelper::GetEffectType(BlackMarketItemId item) {
    for (const auto& shield : Shields)
        if (shield.item == item) return shield.effect;
    return EffectTypeId::None;
}

// Swaps the two shield effects. Other values throw, including `None`, so a result of
// `GetEffectType` or `GetActiveShield` must be checked before it is passed in.
EffectTypeId ShieldHelper::InvertShieldEffectType(EffectTypeId type) {
    if (type == EffectTypeId::UserFullProtection) return EffectTypeId::UserProtectionIntelligence;
    if (type == EffectTypeId::UserProtectionIntelligence) return EffectTypeId::UserFullProtection;
    throw InvalidOperationException("Unsupported type to invert");
}

// Returns a representative item for the effect, not one that the player owns. It must be listed in
// `Shields`, because `HasSimilarItem` maps it back to the effect to find the other items.
BlackMarketItemId ShieldHelper::EffectTypeToSomeBmId(EffectTypeId type) {
    if (type == EffectTypeId::UserFullProtection) return EffectUserFullProtection1D;
    if (type == EffectTypeId::UserProtectionIntelligence) return EffectUserProtectionIntelligence1D;
    throw InvalidOperationException("Not shield effect");
}

// Goes from the item to its effect, and then checks the stock of each item with that effect. For
// example, asking for `EffectUserFullProtection3D` returns true if the player only has
// `EffectUserFullProtection8H`. Items that aren't shields give false.
bool ShieldHelper::HasSimilarItem(const UserReadGuard& user, BlackMarketItemId item) {
    const auto effect = GetEffectType(item);
    if (effect == EffectTypeId::None) return false;
    for (const auto& shield : Shields)
        if (shield.effect == effect && user.BlackMarket().HasItems(static_cast<int32_t>(shield.item))) return true;
    return false;
}

bool ShieldHelper::IsAggressiveOrder(TroopsOrderId order) {
    return order == TroopsOrderId::Attack || order == TroopsOrderId::Robbery || order == TroopsOrderId::Occupation;
}

bool ShieldHelper::IsAggressiveOrder(TroopsOrderId order, bool isRaidLocation) {
    // Robbery must be handled first, because the overload with one parameter counts it as
    // aggressive everywhere. At a raid location, robbery gives false, but attack, occupation and
    // missile strike still give true.
    if (order == TroopsOrderId::Robbery) return !isRaidLocation;
    return IsAggressiveOrder(order) || order == TroopsOrderId::MissileStrike;
}

// A shield is usable if the player can get it or already has it, if novice protection doesn't rule
// it out, and if the base is active on the map. Owning the item is enough even when the shop
// doesn't sell it.
bool ShieldHelper::CanUseShield(const UserReadGuard& user, EffectTypeId type, bool canUseUnderNoviceProtection) {
    const auto items = StaticData::Current()->BlackMarketData->BlackMarketItemsByTypeId().GetValueOrDefault(
        BlackMarketItemTypeId::EffectItems);
    // One item with this effect is enough. It needs both a price and permission to be purchased,
    // so an item that is only defined doesn't count as sold.
    const bool isSold = items && items.Any([type](const Ref<const BlackMarketItem>& item) {
        return item->EffectData && item->EffectData->TypeId == type && item->HasPrice() && item->CanBePurchased();
    });
    // Several items contain the same shield for different times. `EffectTypeToSomeBmId` returns one of them, and
    // `HasSimilarItem` checks if the player has any of them.
    if (!isSold && !HasSimilarItem(user, EffectTypeToSomeBmId(type))) return false;
    if (!canUseUnderNoviceProtection && user.Experience().IsUserUnderNoviceProtection()) return false;
    return user.Map().IsActiveOnMap();
}

bool ShieldHelper::CanUseFullShield(const UserReadGuard& user, bool canUseUnderNoviceProtection) {
    return CanUseShield(user, EffectTypeId::UserFullProtection, canUseUnderNoviceProtection);
}

// Tells whether the full shield is an option against this particular unit, so it is stricter than
// the overload without a unit.
bool ShieldHelper::CanUseFullShield(const UserReadGuard& user, const Unit& unit) {
    const bool isReinforcement = unit.TroopsPayload && unit.TroopsPayload->Order == TroopsOrderId::Reinforcement;
    // A threat is another player's unit that is moving forward and neither trades nor reinforces.
    // A unit without `TroopsPayload` can't be recognised as a reinforcement, so it still counts as
    // a threat if the other conditions hold.
    const bool isThreat =
        unit.OwnerUserId != user.Id() && unit.StateMovingForward && !unit.TradingPayload && !isReinforcement;
    if (!isThreat || !Features()->FullProtectionEnabled) return false;
    // A second full shield isn't offered while one is active. Novice protection doesn't matter
    // here, unlike for callers that pass false.
    return !user.Effect().IsActiveEffectForCurrentUser(EffectTypeId::UserFullProtection) &&
           CanUseFullShield(user, /*canUseUnderNoviceProtection=*/true);
}

EffectTypeId ShieldHelper::GetActiveShield(const UserReadGuard& user) {
    // The full shield is checked first, so it is the one returned if both effects are active.
    for (const auto type : {EffectTypeId::UserFullProtection, EffectTypeId::UserProtectionIntelligence})
        if (user.Effect().IsActiveEffectForCurrentUser(type)) return type;
    return EffectTypeId::None;
}

bool ShieldHelper::IsUnderShield(int64_t userId, EffectTypeId type) {
    return IsUnderShield(AppModel::UserNotes()[userId], type);
}

bool ShieldHelper::IsUnderShield(const Ref<const UserNote>& note, EffectTypeId type) {
    // A missing note means that no shield is known, which gives false. The effect is compared with
    // the server's time, so a wrong clock on the device doesn't change the result.
    return note && note->HasEffect(type, AppModel::ServerTime().UtcNow());
}

String TeleportHelper::GetActionPopupCaption(bool isDirected) {
    return Localized(isDirected ? "popups-teleportActionPopup-header-directedTeleport"
                                : "popups-teleportActionPopup-header-randomTeleport");
}

String TeleportHelper::GetGeneralTeleportInfo(bool isDirected) {
    return Localized(isDirected ? "popups-teleportActionPopup-directedTeleport-generalInfo"
                                : "popups-teleportActionPopup-randomTeleport-generalInfo");
}

String TeleportHelper::GetImportantTeleportInfo(bool isDirected) {
    return Localized(isDirected ? "popups-teleportActionPopup-directedTeleport-importantInfo"
                                : "popups-teleportActionPopup-randomTeleport-importantInfo");
}

/// Returns the text of the popup that opens when the player wants to move the base or the alliance's city. It says
/// which item is missing, that the player must wait, or that the base is already moving.
String TeleportHelper::GetTeleportItemPopupInfoText(TeleportInfoType type) {
    switch (type) {
    case TeleportInfoType::ItemInfo: return Localized("popups-teleportItemInfoPopup-information");
    case TeleportInfoType::RandomTeleportResultInfo:
    case TeleportInfoType::DirectTeleportResultInfo:
        return Localized("popups-teleportItemInfoPopup-teleportationInProgressInfo");
    case TeleportInfoType::RandomTeleportTimeLimit:
    case TeleportInfoType::DirectedTeleportTimeLimit:
        return Localized("popups-teleportItemInfoPopup-teleportationUnavailableMessage-timeLimit");
    case TeleportInfoType::AllianceCityTeleport:
        return Localized("popups-teleportItemInfoPopup-allianceCityTeleportInformation");
    }
    // Reached only for a value without a case above.
    return "";
}

String TeleportHelper::GetTeleportItemPopupButtonText(TeleportInfoType type) {
    if (type == TeleportInfoType::AllianceCityTeleport) return "";
    return Localized(type == TeleportInfoType::ItemInfo ? "forms-news-gotoBlackMarket" : "global-app_ok");
}

String TeleportHelper::GetTeleportItemPopupCaptionText(TeleportInfoType type) {
    // Only the two result types mean that the base is already moving. All other types, including
    // `ItemInfo` and `AllianceCityTeleport`, get the caption for an unavailable teleport.
    const bool hasTeleported =
        type == TeleportInfoType::RandomTeleportResultInfo || type == TeleportInfoType::DirectTeleportResultInfo;
    return Localized(hasTeleported ? "popups-teleportItemInfoPopup-caption-teleportationInProgress"
                                   : "popups-teleportItemInfoPopup-caption-teleportationIsUnavailable");
}

// The flag is `isRandom` here, the opposite of `isDirected` in the other teleport functions, so a
// caller that has `isDirected` must negate it.
bool TeleportHelper::CheckTeleportItemExistence(const UserReadGuard& user, bool isRandom) {
    return user.BlackMarket().HasItems(static_cast<int32_t>(isRandom ? SectorTeleportRandom : SectorTeleport));
}

// Returns true without side effects if the base is active on the map. Otherwise it shows a
// message, so it suits a tap by the player rather than a repeated refresh.
bool TeleportHelper::CheckTeleportationAvailability(const UserReadGuard& user) {
    if (user.Map().IsActiveOnMap()) return true;
    ShowMessage("popups-teleportAction-newTeleportationUnavailable-currentSectorIsMoving");
    return false;
}

bool TeleportHelper::CheckTeleportTimeLimitAvailability(const UserReadGuard& user, bool isDirected) {
    const auto type =
        isDirected ? TeleportInfoType::DirectedTeleportTimeLimit : TeleportInfoType::RandomTeleportTimeLimit;
    const auto waitingTime = GetTimeToNextTeleportation(user, type);
    // No waiting time, zero and a negative time all allow the teleport. With 10 minutes left, the
    // popup opens and the result is false.
    if (!waitingTime || *waitingTime <= TimeSpan()) return true;
    AppViewModel::Popups()->Open(New<TeleportationUnavailableState>(type));
    return false;
}

// Returns false whenever `SectorTeleportationV2` is enabled, even if troops are marching.
// Otherwise one of the player's own units that is moving forward is enough.
bool TeleportHelper::HasMarches(const UserReadGuard& user) {
    return !Features()->SectorTeleportationV2->Enabled &&
           user.Units().Get().Any(UnitIs::ThisUser && UnitIs::MovingForward);
}

bool TeleportHelper::CheckTeleportItemUse(const UserReadGuard& user, bool isDirected) {
    // The `||` stops at the first failed check, so the player sees one explanation at a time.
    // Whether the player owns the item isn't checked here; `CheckTeleportItemExistence` does that.
    if (!CheckTeleportationAvailability(user) || !CheckTeleportTimeLimitAvailability(user, isDirected)) return false;
    if (!HasMarches(user)) return true;
    AppViewModel::Dialogs()->OpenMessageBox(GetImportantTeleportInfo(isDirected));
    return false;
}

// Random and directed teleports have separate waiting times. Types that aren't about a time limit
// give null, which `CheckTeleportTimeLimitAvailability` treats as no wait.
std::optional<TimeSpan> TeleportHelper::GetTimeToNextTeleportation(const UserReadGuard& user, TeleportInfoType type) {
    if (type == TeleportInfoType::RandomTeleportTimeLimit) return user.Map().TimeToNextRandomTeleportation();
    if (type == TeleportInfoType::DirectedTeleportTimeLimit) return user.Map().TimeToNextDirectTeleportation();
    return {};
}

}
