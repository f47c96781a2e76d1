#include "screens/externalbuildings/ExternalBuildingMenuContext.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/ExternalSlotNote.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "screens/controls/FollowNote.h"
#include "screens/externalbuildings/ExternalBuildingsHelper.h"
#include "screens/forms/TroopsStates.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(GlobalMapExternalBuildingMenuContext, PopupContextRefreshableBase,
    FIELD(User), FIELD(Name), FIELD(MapPos), FIELD(Level), FIELD(TypeId), FIELD(AttackingPrize),
    FIELD(IsInteractionAvailable), FIELD(IsBroken), FIELD(InSameClan), FIELD(IsAttackable),
    FIELD(CanSendReinforcements), METHOD(OnAttack), METHOD(OnIntelligence), METHOD(OnReinforcement),
    METHOD(OnOpenPersonalPage), METHOD(ClosePopup))

/// Returns how many screws the player gets for destroying an outpost of this type and level. Outposts of players with a
/// much lower level bring nothing.
static int32_t GetScrewsForDestruction(const UserReadGuard& user, const UserNote& owner,
                                       const ExternalBuildingType& type, int32_t buildingLevel) {
    const bool isOwnerWeak =
        owner.Level < ExternalBuildingsHelper::GetMinAttackableUserLevel(user.Experience().Level());
    const auto level = type.GetLevelInfo(std::max(buildingLevel, 1));  // 0 while the outpost is being built
    const double screws = level && !isOwnerWeak ? RoundDown(level->ScrewsForDestruction) : 0;
    const double bonusPercent = user.Effect().GetPowerEffect(EffectTypeId::ExternalSlotsRobberyResult);
    return ToInt32(screws * (1 + bonusPercent / 100));
}

void GlobalMapExternalBuildingMenuContext::Subscribe(const UserReadGuard&) {
    FollowNote(Subscriber, AppModel::UserNotes(), Note()->UserId);
}

/// Shows another player's outpost, and the screws that the player gets for destroying it.
void GlobalMapExternalBuildingMenuContext::OnRefresh(const UserReadGuard& user) {
    // A setting of the server forbids reinforcements for players outside the alliance. At outposts, the button for
    // reinforcements is then hidden for all players.
    const bool canReinforceAllPlayers = !Features()->Unit->NonAllianceUsersReinforcementsLimit;
    CanSendReinforcements.Set(canReinforceAllPlayers);
    MapPos.Set(LocationsHelper::GetMapPosString(Note()->MapPos));
    const auto owner = AppModel::UserNotes()[Note()->UserId];
    User->Set(owner);
    InSameClan.Set(owner && owner->AllianceId && owner->AllianceId == user.Alliance().UserAllianceId());
    const auto isShownSlot = [this](const auto& each) { return each->SlotId == Note()->SlotId; };
    const auto slot = owner && owner->ExternalSlots ? owner->ExternalSlots.FirstOrDefault(isShownSlot) : nullptr;
    const auto building = slot ? slot->BuildingInfo : nullptr;
    const auto type = building
                          ? StaticData::Current()->ExternalSlotsData->GetExternalBuildingType(building->BuildingTypeId)
                          : nullptr;
    if (!type) return;
    Name.Set(LocalizedText::TextOf(type->Name));
    Level.Set(building->Level);
    TypeId.Set(building->BuildingTypeId);
    IsInteractionAvailable.Set(building->Level > 0 && !building->IsDeploying);
    IsBroken.Set(building->IsBroken);
    IsAttackable.Set(!InSameClan && !IsBroken);
    AttackingPrize.Set(IsAttackable ? GetScrewsForDestruction(user, *owner, *type, building->Level) : 0);
}

void GlobalMapExternalBuildingMenuContext::Send(TroopsOrderId order) const {
    const auto settings = TroopsFilterSettings::ExternalBuildingSlot(AppModel::UserId(), Note()->UserId, Note()->SlotId,
                                                                     Note()->MapPos, order, {});
    const auto state = New<TroopsSendingState>(settings, TroopsFilterCategories::ThisUserAll);
    state->FromGlobalMap = true;
    TroopsSendingHelper::Open(state);
}

/// Opens the screen for sending troops with `order`, if the rules that protect new players allow it. These rules are
/// made for attacks on bases, which have the order `Robbery`. An attack on an outpost has the order `Attack`, so the
/// caller passes `Robbery` as `checkedOrder`. For other orders, `checkedOrder` and `order` are equal.
void GlobalMapExternalBuildingMenuContext::CheckAndSend(TroopsOrderId checkedOrder, TroopsOrderId order) const {
    if (const auto owner = AppModel::UserNotes()[Note()->UserId])
        TroopsSendingHelper::CheckAndWarnNewbie(owner, checkedOrder, [self = Ref(this), order] { self->Send(order); });
}

/// Opens the screen for attacking the outpost. If the player's store for screws is full, asks for a confirmation first,
/// because the player would lose the screws from the attack.
void GlobalMapExternalBuildingMenuContext::OnAttack() {
    ClosePopup();
    const auto user = AppModel::ReadUser();
    const bool isFull = user.ExternalBuildings().GetScrews() >= user.ExternalBuildings().GetCommandCenterScrewsLimit();
    // The rules that protect new players only know the order `Robbery` for an attack, so check this order.
    const Action<> attack = [self = Ref(this)] { self->CheckAndSend(TroopsOrderId::Robbery, TroopsOrderId::Attack); };
    if (!isFull) return attack();
    vantrel::Ask(Choice(Localized("popups-globalMapAlert-confirmAttackMaxScrews")), attack);
}

void GlobalMapExternalBuildingMenuContext::OnIntelligence() {
    ClosePopup();
    CheckAndSend(TroopsOrderId::Intelligence, TroopsOrderId::Intelligence);
}

void GlobalMapExternalBuildingMenuContext::OnReinforcement() {
    ClosePopup();
    Send(TroopsOrderId::Reinforcement);
}

void GlobalMapExternalBuildingMenuContext::OnOpenPersonalPage() {
    ClosePopup();
    User->OnAvatarClick();
}

}
