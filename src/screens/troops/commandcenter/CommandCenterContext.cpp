#include "screens/troops/commandcenter/CommandCenterContext.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/map/TroopsPayload.h"
#include "model/map/TroopsWrapper.h"
#include "model/map/Unit.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/Troops.h"
#include "screens/quests/QuestsUtils.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(CommandCenterContext, FormContextBase, nullptr,
    FIELD(Tabs), FIELD(ShowSettlements), FIELD(CastleGarrisonCount), FIELD(FrontGarrisonCount),
    FIELD(LocationsGarrisonCount), FIELD(MovingUnitsCount))

/// Shows the command center's tabs, and opens the building's description if a quest asks for an upgrade.
void CommandCenterContext::Initialize(const UserReadGuard& user) {
    const auto building = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdCommandCenter, 0);
    if (!building) throw NullReferenceException("commandCenter SceneObject not found");
    TitleText.Set(LocalizedText::TextOf(building->Type()->Name));
    Info->Set(UserRef(user, building));
    ShowSettlements.Set(Settlements->IsAvailable());
    if (QuestsUtils::TakeTargetBuilding(BuildingTypeId::BuildingIdCommandCenter))
        NotEmptyState()->TabToOpen = CommandCenterTab::Info;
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
    const bool isThere = tab != CommandCenterTab::Settlements || ShowSettlements;
    Tabs->SetTab(static_cast<int32_t>(isThere ? tab : CommandCenterTab::Info));
    SetGarrisonsCount(user);
}

/// Shows on the tabs how many troops are at home, abroad, in mines and on the march.
void CommandCenterContext::SetGarrisonsCount(const UserReadGuard& user) {
    const auto units = user.Units().Get();
    const auto towers = user.Alliance().Towers().OccupiedTowerIds();
    const auto troopsOf = [&](auto test) {
        return units.Where(UnitIs::Troops && test).Sum([](const Ref<Unit>& unit) {
            return unit->TroopsPayload->Troops->Capacity();
        });
    };
    const auto show = [](StringProperty& property, int64_t count) {
        property.Set(count < 1 ? String("") : FormatHelper::FormatNumber(static_cast<double>(count), 1000));
    };
    const auto& missiles = user.Troops().GetMissiles();
    const auto isAtTower =
        UnitPredicateOf{[&](const Unit& unit) { return towers && towers.Contains(unit.TargetLocationId()); }};
    show(CastleGarrisonCount,
         user.Troops().TroopsCount() + (missiles ? missiles->Capacity() : 0) +
             troopsOf(UnitIs::InThisUserSector && (UnitIs::ThisUser || UnitIs::Ally) && !UnitIs::InExternalSlot()));
    show(FrontGarrisonCount, troopsOf(UnitIs::ThisUser && (UnitIs::InOtherUserSector ||
                                                           (UnitIs::Reinforcement && UnitIs::InExternalSlot()))));
    show(LocationsGarrisonCount, troopsOf(UnitIs::ThisUser && UnitIs::Occupant && UnitIs::InLocation() && !isAtTower));
    show(MovingUnitsCount, units.Count(UnitIs::Moving && (UnitIs::ThisUser || UnitIs::SupportedBy(user.Id()))));
}

/// Returns to the previous screen, but skips the screens that were used to send troops.
void CommandCenterContext::OnBackClick() {
    const auto previous = AppViewModel::Forms()->PreviousForm();
    const auto type = previous ? previous->Type() : FormType::None;
    if (type != FormType::TroopsSendingForm && type != FormType::TroopsInfo && type != FormType::SendGeneralSelectForm)
        return FormContext::OnBackClick();
    AppViewModel::Forms()->RemovePrevious();
    const Ref held(this);
    AppViewModel::CallOnNextFrame([held] { held->OnBackClick(); }, "CommandCenterContext");
}

}
