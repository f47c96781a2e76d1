#include "screens/scene/menus/TeleportPopups.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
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
#include "viewmodel/AppViewModelOf.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(GlobalMapTeleportPopupContext, PopupContextRefreshableBase,
    "Assets.Mobile.ViewModel.Base.Popups.GlobalMapTeleportPopupContext",
    FIELD(Name), FIELD(ButtonText), FIELD(Coordinats), METHOD(Click))
VANTREL_TYPE(TeleportActionPopupContext, PopupContextRefreshableBase,
    "Assets.Mobile.ViewModel.Base.Popups.TeleportActionPopupContext",
    FIELD(Caption), FIELD(ImportantInfo), FIELD(GenaralInfo), FIELD(CurrentMapPos), FIELD(NewMapPos), FIELD(User),
    FIELD(SkinTypeId), FIELD(HasMarches), FIELD(StoresBuildings), FIELD(LosesProducts), METHOD(OnMove))
VANTREL_TYPE(TeleportInfoPopupContext, PopupContextBase, "Assets.Mobile.ViewModel.Base.Popups.TeleportInfoPopupContext",
    METHOD(OnMove))
VANTREL_TYPE(TeleportationUnavailablePopupContext, PopupContextRefreshableBase,
    "Assets.Mobile.ViewModel.Base.Popups.TeleportationUnavailablePopupContext",
    FIELD(Caption), FIELD(InfoText), FIELD(ButtonText), FIELD(Timer), FIELD(Resources), FIELD(Name), FIELD(NeedsItem),
    FIELD(AvailablePurchasing), METHOD(Click), METHOD(BuyAndUse))

void GlobalMapTeleportPopupContext::Refresh(const UserReadGuard&) {
    if (!CurrentState) return;
    const bool isLocked = CurrentState->IsInactiveLocked();
    Name.SetLocalizedValue("popups-globalMapTeleport-portalNameWithNumber", vantrel::ToString(CurrentState->Id));
    ButtonText.SetLocalizedValue(isLocked ? "global-app_ok" : "popups-globalMapTeleport-button-jumphHere");
    if (isLocked)
        Coordinats.SetLocalizedValue("popups-globalMapTeleport-portalUnavailable-message");
    else
        Coordinats.Set(LocationsHelper::GetMapPosString(CurrentState->MapPos));
}

/// Offers to move the base to this free place.
void GlobalMapTeleportPopupContext::Click() {
    const Ref self(this);
    if (CurrentState && CurrentState->IsInactiveFree()) {
        const auto user = AppModel::ReadUserOrUseCurrent();
        if (TeleportHelper::CheckTeleportationAvailability(user) &&
            TeleportHelper::CheckTeleportTimeLimitAvailability(user, true))
            AppViewModel::Popups()->Open(
                PopupType::TeleportActionPopup,
                New<TeleportActionState>(MapPosStruct(CurrentState->MapPos), CurrentState->Id));
    }
    Close(true);
}

/// Explains what happens to marches and outer buildings when the base moves.
void TeleportActionPopupContext::Refresh(const UserReadGuard& user) {
    const auto& target = CurrentState->Position;
    const bool isDirected = target.has_value();
    Caption.Set(TeleportHelper::GetActionPopupCaption(isDirected));
    ImportantInfo.Set(TeleportHelper::GetImportantTeleportInfo(isDirected));
    HasMarches.Set(TeleportHelper::HasMarches(user));
    StoresBuildings.Set(Features()->SectorTeleportationV2->Enabled &&
                        user.ExternalBuildings().GetOccupiedSlotsCount() > 0);
    LosesProducts.Set(StoresBuildings && user.ExternalBuildings().GetAllBuildings().Any([](const auto& building) {
        return building->BonusConstructionInfo() && !building->ProducedBonusesEmpty();
    }));
    GenaralInfo.Set(TeleportHelper::GetGeneralTeleportInfo(isDirected));
    CurrentMapPos.Set(LocationsHelper::GetMapPosString(user.MapPos()));
    NewMapPos.Set(isDirected ? LocationsHelper::GetMapPosString(New<MapPos>(target->X, target->Y)) : String(""));
    const auto note = AppModel::UserNotes()[user.Id()];
    User->Set(note);
    if (note) SkinTypeId.Set(GlobalMapSectorsHelper::GetSectorFullSkinId(user, note));
}

/// Moves the base. A message appears as soon as the move has started.
static void Teleport(const TeleportActionState& state) {
    const auto tell = [](const auto&) {
        AppViewModel::Popups()->Open(PopupType::TeleportationUnavailablePopup,
                                     New<TeleportationUnavailableState>(TeleportInfoType::DirectTeleportResultInfo));
    };
    const auto pos = state.Position ? New<MapPos>(state.Position->X, state.Position->Y) : nullptr;
    if (Features()->SectorTeleportationV2->Enabled)
        New<TeleportV2Cmd>(pos, !pos)->IfOk(tell)->Execute();
    else if (state.SlotUserId)
        New<TeleportCmd>(*state.SlotUserId, pos)->IfOk(tell)->Execute();
    else
        New<TeleportCmd>(true)->IfOk(tell)->Execute();
    MainSceneManager::Map().SectorTransfer->HideTeleport();
}

/// Moves the base. Offers the teleport item first if the player has none.
void TeleportActionPopupContext::OnMove() {
    const auto state = CurrentState;
    const bool isRandom = !state->Position;
    const bool hasItem = TeleportHelper::CheckTeleportItemExistance(AppModel::ReadUserOrUseCurrent(), isRandom);
    Close(true);
    if (hasItem) return Teleport(*state);
    AppViewModel::Popups()->Open(PopupType::TeleportationUnavailablePopup,
                                 New<TeleportationUnavailableState>(
                                     TeleportInfoType::ItemInfo, [state] { Teleport(*state); }, isRandom));
}

void TeleportInfoPopupContext::OnMove() {
    Close(true);
    AppViewModel::Forms()->Close();
    AppViewModelOf<MainSceneManager>::Impl()->OpenMapWithTeleport();
}

bool TeleportationUnavailablePopupContext::IsWaiting() const {
    return CurrentState->InfoType == TeleportInfoType::RandomTeleportTimeLimit ||
           CurrentState->InfoType == TeleportInfoType::DirectedTeleportTimeLimit;
}

/// Returns the item that the move needs, or null if it needs none.
Ref<const BlackMarketItem> TeleportationUnavailablePopupContext::GetItem() const {
    using enum BlackMarketItemId;
    if (!NeedsItem) return nullptr;
    const auto id = CurrentState->InfoType == TeleportInfoType::AllianceCityTeleport ? AllianceCityTeleport
                    : CurrentState->IsRandom                                         ? SectorTeleportRandom
                                                                                     : SectorTeleport;
    return StaticData::Current()->BlackMarketData->GetType(static_cast<int32_t>(id));
}

void TeleportationUnavailablePopupContext::Subscribe(const UserReadGuard& user) {
    if (IsWaiting()) Subscriber.EnableOnNormalized(user);
}

/// Explains why the player can't move now: a missing item, or the time until the next move.
void TeleportationUnavailablePopupContext::Refresh(const UserReadGuard& user) {
    const auto type = CurrentState->InfoType;
    Caption.Set(TeleportHelper::GetTeleportItemPopupCaptionText(type));
    InfoText.Set(TeleportHelper::GetTeleportItemPopupInfoText(type));
    ButtonText.Set(TeleportHelper::GetTeleportItemPopupButtonText(type));
    Timer.Set("");
    if (IsWaiting()) {
        const auto left = TeleportHelper::GetTimeToNextTeleportation(user, type);
        if (!left || *left < TimeSpan()) return Close(false);
        Timer.Set(FormatHelper::GetDateTimeString(*left, DateFormatModes::Full));
    }
    NeedsItem.Set(type == TeleportInfoType::ItemInfo || type == TeleportInfoType::AllianceCityTeleport);
    const auto item = GetItem();
    const auto price = item ? user.Shop().GetBlackMarketItemPrice(item->Id) : nullptr;
    AvailablePurchasing.Set(price != nullptr);
    if (!price) return;
    Name.Set(LocalizedText::TextOf(item->Name));
    Resources->SetPrice(price);
}

/// Opens the shop for teleports, or shows the new place on the map after a move.
void TeleportationUnavailablePopupContext::Click() {
    const auto type = CurrentState->InfoType;
    Close(true);
    if (type == TeleportInfoType::ItemInfo)
        return AppViewModel::Forms()->Open(FormType::BlackMarketForm, New<BlackMarketState>(Categories::Teleports));
    if (type != TeleportInfoType::RandomTeleportResultInfo && type != TeleportInfoType::DirectTeleportResultInfo)
        return;
    AppViewModel::Forms()->Close();
    AppViewModelOf<MainSceneManager>::Impl()->OpenMap();
}

/// Buys the teleport item and moves at once.
void TeleportationUnavailablePopupContext::BuyAndUse() {
    const auto item = GetItem();
    if (!item || !CurrentState->OnUseTeleport) return;
    const auto state = CurrentState;
    Close(true);
    if (state->InfoType == TeleportInfoType::AllianceCityTeleport &&
        !AppModel::ReadUserOrUseCurrent().Alliance().City().HasCityPermissions())
        return ShowMessage("popups-allianceCityTeleportPopupContext-permissionsAlert");
    ItemPurchase::Buy(item, state->OnUseTeleport);
}

}
