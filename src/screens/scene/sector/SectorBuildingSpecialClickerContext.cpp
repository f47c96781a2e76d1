#include "screens/scene/sector/SectorBuildingSpecialClickerContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMonsterData.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/player/Buyable.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/FeatureStates.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(SectorBuildingSpecialClickerContext, SectorBuildingUpgradableContext, FIELD(Clicker))
VANTREL_TYPE(SectorBuildingGeneralHeadquartersContext, SectorBuildingUpgradableContext,
             FIELD(ActiveGeneralsElement), FIELD(IsGeneralEnergyClickerNeeds), METHOD(OnClick))

/// Connects the bubble (`Clicker`) with the building. Each type of building has its own class for the bubble. If the
/// type has changed, a new bubble replaces the old one.
void SectorBuildingSpecialClickerContext::SubscribeBuilding(const UserReadGuard& user,
                                                            const Ref<SceneObject>& building) {
    SectorBuildingUpgradableContext::SubscribeBuilding(user, building);
    if (_typeId != building->TypeId) {
        _typeId = building->TypeId;
        Clicker->SetValue(SpecialClickerContext::For(_typeId));
    }
    Clicker->Value()->Set(UserRef(user, building));
}

/// Also updates the building's bubble (`Clicker`), because some bubbles appear only after the building is finished.
void SectorBuildingSpecialClickerContext::UpdateDetails(const UserReadGuard& user, const Ref<SceneObject>& building) {
    SectorBuildingUpgradableContext::UpdateDetails(user, building);
    Clicker->Value()->MarkAsDirty();
}

/// Opens the screen of the building. There is one exception: the player needs a certain level to build the hospital.
/// Below this level, a tap on the unbuilt hospital only shows a message.
void SectorBuildingSpecialClickerContext::OpenBuildingInfo() {
    const auto isLevelTooLow = [this] {
        const auto& building = BuildingRef().Get(AppModel::ReadUser());
        return building && !building->IsBuilt() && building->Buyable().Status == BuyableStatus::LowUserLevel;
    };
    if (_typeId == BuildingTypeId::BuildingIdHospital && isLevelTooLow())
        ShowMessage("forms-hospital-lowUserLevelAlert");
    else
        SectorBuildingUpgradableContext::OpenBuildingInfo();
}

// Generals.

void SectorBuildingGeneralHeadquartersContext::SubscribeBuilding(const UserReadGuard& user,
                                                                 const Ref<SceneObject>& building) {
    SectorBuildingUpgradableContext::SubscribeBuilding(user, building);
    Subscriber.Enable(user.Generals().OnChanged);
    Subscriber.Enable(user.Generals().Monsters().OnChanged);
}

/// Returns the `GeneralElement` that all active generals have in common. Returns 0 if their elements differ or if there
/// are no active generals.
static int32_t GetCommonElement(const GeneralsWrapper& generals) {
    const auto active = generals.ActiveGenerals();
    constexpr int32_t NoElement = 0;
    const auto elementOf = [&](int64_t id) {
        const auto general = generals.Get(id);
        return general ? static_cast<int32_t>(general->Element) : NoElement;
    };
    const int32_t element = active.IsNullOrEmpty() ? NoElement : elementOf(active[0]);
    const bool isCommon = element != NoElement && active.All([&](int64_t id) { return elementOf(id) == element; });
    return isCommon ? element : NoElement;
}

/// Shows the element that all active generals have in common, and whether the player has enough energy points to attack
/// a monster.
void SectorBuildingGeneralHeadquartersContext::UpdateDetails(const UserReadGuard& user,
                                                             const Ref<SceneObject>& building) {
    SectorBuildingUpgradableContext::UpdateDetails(user, building);
    const auto& generals = user.Generals();
    const auto monsters = StaticData::Current()->MonsterData;
    ActiveGeneralsElement.Set(GetCommonElement(generals));
    IsGeneralEnergyClickerNeeds.Set(monsters && generals.Monsters().EnergyPoints() >= monsters->MonsterHitPrice);
}

void SectorBuildingGeneralHeadquartersContext::OnClick() {
    AppViewModel::Forms()->Open(New<GeneralsCenterState>(GeneralCenterCategory::Monster));
}

}
