#include "screens/scene/menus/TeleportPopups.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/map/MapWrapper.h"
#include "model/map/TeleportCommands.h"
#include "model/map/UserNoteManager.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemId.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "screens/boosts/ShieldHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/MarketStates.h"
#include "screens/purchase/ItemPurchase.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "screens/troops/LocationsHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(GlobalMapTeleportPopupContext, PopupContextRefreshableBase,
    FIELD(Name), FIELD(ButtonText), FIELD(Coordinates), METHOD(Click))
VANTREL_TYPE(TeleportActionPopupContext, PopupContextRefreshableBase,
    FIELD(Caption), FIELD(ImportantInfo), FIELD(GeneralInfo), FIELD(CurrentMapPos), FIELD(NewMapPos), FIELD(User),
    FIELD(SkinTypeId), FIELD(HasMarches), FIELD(StoresBuildings), FIELD(LosesProducts), METHOD(OnMove))
VANTREL_TYPE(TeleportInfoPopupContext, PopupContextBase, METHOD(OnMove))
VANTREL_TYPE(TeleportationUnavailablePopupContext, PopupContextRefreshableBase,
    FIELD(Caption), FIELD(InfoText), FIELD(ButtonText), FIELD(Timer), FIELD(Resources), FIELD(Name), FIELD(NeedsItem),
    FIELD(AvailablePurchasing), METHOD(Click), METHOD(BuyAndUse))

/// Shows the number and the coordinates of a portal, which is a place on the map that the base can take. If the portal
/// is locked, the base can't move there, and a message replaces the coordinates.
void GlobalMapTeleportPopupContext::Refresh(const UserReadGuard&) {
    if (!CurrentState) return;
    const bool isLocked = CurrentState->IsInactiveLocked();
    Name.SetLocalizedValue("popups-globalMapTeleport-portalNameWithNumber", vantrel::ToString(CurrentState->Id));
    ButtonText.SetLocalizedValue(isLocked ? "global-app_ok" : "popups-globalMapTeleport-button-jumphHere");
    if (isLocked)
        Coordinates.SetLocalizedValue("popups-globalMapTeleport-portalUnavailable-message");
    else
        Coordinates.Set(LocationsHelper::GetMapPosString(CurrentState->MapPos));
}

/// Asks whether to move the player's base to the portal, if the portal is free and the base can move now. Closes the
/// popup in any case.
void GlobalMapTeleportPopupContext::Click() {
    const Ref self(this);
    if (CurrentState && CurrentState->IsInactiveFree()) {
        const auto user = AppModel::ReadUser();
        // The player selects the place.
        if (TeleportHelper::CheckTeleportationAvailability(user) &&
            TeleportHelper::CheckTeleportTimeLimitAvailability(user, /*isDirected=*/true))
            AppViewModel::Popups()->Open(
                New<TeleportActionState>(MapPosStruct(CurrentState->MapPos), CurrentState->Id));
    }
    CloseImmediately();
}

/// Shows the current and the new coordinates of the base, and warnings about marches and outposts. If the base moves to
/// a random place, the new coordinates aren't known yet, so `Position` is null.
void TeleportActionPopupContext::Refresh(const UserReadGuard& user) {
    const auto& target = CurrentState->Position;
    const bool isDirected = target.has_value();
    Caption.Set(TeleportHelper::GetActionPopupCaption(isDirected));
    ImportantInfo.Set(TeleportHelper::GetImportantTeleportInfo(isDirected));
    HasMarches.Set(TeleportHelper::HasMarches(user));
    // When the base moves, the player's outposts go into storage and lose the products in them. This doesn't happen on
    // maps of the first version.
    StoresBuildings.Set(Features()->SectorTeleportationV2->Enabled &&
                        user.ExternalBuildings().GetOccupiedSlotsCount() > 0);
    LosesProducts.Set(StoresBuildings && user.ExternalBuildings().GetAllBuildings().Any([](const auto& building) {
        return building->BonusConstructionInfo() && !building->ProducedBonusesEmpty();
    }));
    GeneralInfo.Set(TeleportHelper::GetGeneralTeleportInfo(isDirected));
    CurrentMapPos.Set(LocationsHelper::GetMapPosString(user.MapPos()));
    NewMapPos.Set(isDirected ? LocationsHelper::GetMapPosString(New<MapPos>(target->X, target->Y)) : String(""));
    const auto note = AppModel::UserNotes()[user.Id()];
    User->Set(note);
    if (note) SkinTypeId.Set(GlobalMapSectorsHelper::GetSectorFullSkinId(user, note));
}

/// Moves the base to the place that the player has selected, or to a random place if `Position` is null. When the move
/// has started, a message appears. On maps of the first version, the player selects a portal (`ReservedPlaceId`).
static void Teleport(const TeleportActionState& state) {
    const auto showResult = [](const auto&) {
        AppViewModel::Popups()->Open(New<TeleportationUnavailableState>(TeleportInfoType::DirectTeleportResultInfo));
    };
    const bool isRandom = !state.Position;
    const auto pos = isRandom ? nullptr : New<MapPos>(state.Position->X, state.Position->Y);
    const bool canMoveAnywhere = Features()->SectorTeleportationV2->Enabled;
    if (canMoveAnywhere)
        New<TeleportV2Cmd>(pos, isRandom)->IfOk(showResult)->Execute();
    else if (state.ReservedPlaceId)
        New<TeleportCmd>(*state.ReservedPlaceId, pos)->IfOk(showResult)->Execute();
    else
        New<TeleportCmd>(/*isRandom=*/true)->IfOk(showResult)->Execute();
    MainSceneManager::Map().SectorTransfer->HideTeleport();  // ends the selection of a place on the map
}

/// Moves the base. If the player lacks the item for the move, opens a popup that sells it. The base moves after the
/// purchase.
void TeleportActionPopupContext::OnMove() {
    const auto state = CurrentState;
    const bool isRandom = !state->Position;
    const bool hasItem = TeleportHelper::CheckTeleportItemExistence(AppModel::ReadUser(), isRandom);
    CloseImmediately();
    if (hasItem) return Teleport(*state);
    AppViewModel::Popups()->Open(New<TeleportationUnavailableState>(
        TeleportInfoType::ItemInfo, [state] { Teleport(*state); }, isRandom));
}

void TeleportInfoPopupContext::OnMove() {
    CloseImmediately();
    AppViewModel::Forms()->Close();
    Service<MainSceneManager>()->OpenMapWithTeleport();
}

bool TeleportationUnavailablePopupContext::IsWaiting() const {
    return CurrentState->InfoType == TeleportInfoType::RandomTeleportTimeLimit ||
           CurrentState->InfoType == TeleportInfoType::DirectedTeleportTimeLimit;
}

Ref<const BlackMarketItem> TeleportationUnavailablePopupContext::GetItem() const {
    using enum BlackMarketItemId;
    if (!NeedsItem) return nullptr;
    auto id = CurrentState->IsRandom ? SectorTeleportRandom : SectorTeleport;
    if (CurrentState->InfoType == TeleportInfoType::AllianceCityTeleport) id = AllianceCityTeleport;
    return StaticData::Current()->BlackMarketData->GetType(static_cast<int32_t>(id));
}

void TeleportationUnavailablePopupContext::Subscribe(const UserReadGuard& user) {
    if (IsWaiting()) Subscriber.EnableOnNormalized(user);
}

/// Shows why the base or the city can't move now, or that the base has started to move. If the player must wait, shows
/// the remaining time, and closes the popup when the time is over. If the player lacks an item, shows its price.
void TeleportationUnavailablePopupContext::Refresh(const UserReadGuard& user) {
    const auto type = CurrentState->InfoType;
    Caption.Set(TeleportHelper::GetTeleportItemPopupCaptionText(type));
    InfoText.Set(TeleportHelper::GetTeleportItemPopupInfoText(type));
    ButtonText.Set(TeleportHelper::GetTeleportItemPopupButtonText(type));
    Timer.Set("");
    if (IsWaiting()) {
        const auto remainingTime = TeleportHelper::GetTimeToNextTeleportation(user, type);
        if (!remainingTime || *remainingTime < TimeSpan()) return CloseInNextFrame();
        Timer.Set(FormatHelper::GetDateTimeString(*remainingTime, DateFormatModes::Full));
    }
    NeedsItem.Set(type == TeleportInfoType::ItemInfo || type == TeleportInfoType::AllianceCityTeleport);
    const auto item = GetItem();
    const auto price = item ? user.Shop().GetBlackMarketItemPrice(item->Id) : nullptr;
    AvailablePurchasing.Set(price != nullptr);
    if (!price) return;
    Name.Set(LocalizedText::TextOf(item->Name));
    Resources->SetPrice(price);
}

/// Called when the player taps the button below the text. If the player lacks the item for a move, opens the black
/// market with such items. If the popup has reported that the base is moving (`...ResultInfo`), opens the map. In all
/// other cases, only closes the popup.
void TeleportationUnavailablePopupContext::Click() {
    const auto type = CurrentState->InfoType;
    CloseImmediately();
    if (type == TeleportInfoType::ItemInfo)
        return AppViewModel::Forms()->Open(FormType::BlackMarketForm, New<BlackMarketState>(Categories::Teleports));
    if (type != TeleportInfoType::RandomTeleportResultInfo && type != TeleportInfoType::DirectTeleportResultInfo)
        return;
    AppViewModel::Forms()->Close();
    Service<MainSceneManager>()->OpenMap();
}

/// Buys the item that the move needs, and then moves the base or the city. Only members with a permission can move the
/// city.
void TeleportationUnavailablePopupContext::BuyAndUse() {
    const auto item = GetItem();
    if (!item || !CurrentState->OnUseTeleport) return;
    const auto state = CurrentState;
    CloseImmediately();
    if (state->InfoType == TeleportInfoType::AllianceCityTeleport &&
        !AppModel::ReadUser().Alliance().City().HasCityPermissions())
        return ShowMessage("popups-allianceCityTeleportPopupContext-permissionsAlert");
    ItemPurchase::Buy(item, state->OnUseTeleport);
}

}
