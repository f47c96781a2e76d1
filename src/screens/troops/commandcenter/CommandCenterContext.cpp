#include "screens/troops/commandcenter/CommandCenterContext.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/quests/QuestsUtils.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(CommandCenterContext, FormContextBase,
    FIELD(Tabs), FIELD(ShowSettlements), FIELD(CastleGarrisonCount), FIELD(FrontGarrisonCount),
    FIELD(LocationsGarrisonCount), FIELD(MovingUnitsCount))

/// Prepares the tabs of the command centre. If the current quest is about the command centre, opens the tab with
/// information about the building.
void CommandCenterContext::Initialize(const UserReadGuard& user) {
    const auto building = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdCommandCenter);
    if (!building) throw NullReferenceException("commandCenter SceneObject not found");
    TitleText.Set(LocalizedText::TextOf(building->Type()->Name));
    Info->Set(UserRef(user, building));
    ShowSettlements.Set(Settlements->IsAvailable());
    const bool isQuestAboutBuilding = QuestsUtils::TakeTargetBuilding(BuildingTypeId::BuildingIdCommandCenter);
    if (isQuestAboutBuilding) NotEmptyState()->TabToOpen = CommandCenterTab::Info;
    // Remember the tab for when the player returns to this screen.
    Tabs->OnTabIndexChange.Subscribe(
        [this] { NotEmptyState()->TabToOpen = static_cast<CommandCenterTab>(Tabs->Index()); });
}

void CommandCenterContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableForUnits(user);
    Subscriber.Enable(user.Troops().OnTroopsChanged);
}

void CommandCenterContext::Refresh(const UserReadGuard& user) {
    const auto tab = NotEmptyState()->TabToOpen;
    // `Settlements` is the tab with the mines. If the server has turned mines off, this tab is hidden. Then open the
    // tab with information about the building instead.
    const bool isTabVisible = tab != CommandCenterTab::Settlements || ShowSettlements;
    Tabs->SetTab(isTabVisible ? tab : CommandCenterTab::Info);
    SetGarrisonsCount(user);
}

/// Shows a number on four tabs: all troops in the player's base, the player's troops elsewhere, the player's troops in
/// mines, and the marches with troops of the player. A tab without troops shows no number.
void CommandCenterContext::SetGarrisonsCount(const UserReadGuard& user) {
    const auto units = user.Units().Get();
    const auto countTroops = [&](auto condition) {
        return units.Where(UnitIs::Troops && condition).Sum([](const Ref<Unit>& unit) {
            return unit->TroopsPayload->Troops->Capacity();
        });
    };
    const auto show = [](StringProperty& property, int64_t count) {
        property.Set(count < 1 ? String("") : FormatHelper::FormatNumber(static_cast<double>(count)));
    };

    const auto& missiles = user.Troops().GetMissiles();
    // `user.Troops()` doesn't contain the troops in the bunker and the troops of allies, so add them.
    const auto isStationedAtHome =
        UnitIs::InThisUserSector && (UnitIs::ThisUser || UnitIs::Ally) && !UnitIs::InExternalSlot();
    show(CastleGarrisonCount,
         user.Troops().TroopsCount() + (missiles ? missiles->Capacity() : 0) + countTroops(isStationedAtHome));

    // The player's own outposts (`ExternalSlot` in names) are outside of the base, so count the troops there too.
    const auto isInOutpost = UnitIs::Reinforcement && UnitIs::InExternalSlot();
    show(FrontGarrisonCount, countTroops(UnitIs::ThisUser && (UnitIs::InOtherUserSector || isInOutpost)));

    // Troops also occupy towers. Leave these troops out, because this tab lists only mines.
    const auto towers = user.Alliance().Towers().OccupiedTowerIds();
    const auto isAtTower =
        UnitPredicateOf{[&](const Unit& unit) { return towers && towers.Contains(unit.TargetLocationId()); }};
    show(LocationsGarrisonCount,
         countTroops(UnitIs::ThisUser && UnitIs::Occupant && UnitIs::InLocation() && !isAtTower));

    const auto hasOwnTroops = UnitIs::ThisUser || UnitIs::SupportedBy(user.Id());
    show(MovingUnitsCount, units.Count(UnitIs::Moving && hasOwnTroops));
}

void CommandCenterContext::OnBackClick() {
    const auto previous = AppViewModel::Forms()->PreviousForm();
    const auto type = previous ? previous->Type() : FormType::None;
    const bool isForSendingTroops = type == FormType::TroopsSendingForm || type == FormType::TroopsInfo ||
                                    type == FormType::SendGeneralSelectForm;
    if (!isForSendingTroops) return FormContext::OnBackClick();
    AppViewModel::Forms()->RemovePrevious();
    // Several screens for sending troops can lie below this one, so call this function again for the next one.
    const Ref held(this);
    AppViewModel::CallOnNextFrame([held] { held->OnBackClick(); }, "CommandCenterContext");
}

}
