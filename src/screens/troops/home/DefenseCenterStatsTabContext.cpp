#include "screens/troops/home/DefenseCenterStatsTabContext.h"

#include <cmath>
#include <tuple>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/army/Troops.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/BuildingKinds.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticSlotData.h"
#include "model/economy/DefenseCenterTechTypeInfo.h"
#include "model/economy/DefenseCenterWrapper.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingTypeIdExtensions.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorSkinType.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/TemporarySkin.h"
#include "model/sector/UserCitySkinData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/buildings/BuildingBonuses.h"
#include "screens/buildings/BuildingShopContext.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/MarketStates.h"
#include "screens/market/BlackMarketItemsProvider.h"
#include "screens/market/MarketOffers.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(DefenceSourceContext, Context,
    FIELD(Name), FIELD(Picture), FIELD(Bonuses), FIELD(AdditionalText), FIELD(ShowButton), METHOD(OnClick))
VANTREL_TYPE(DefenseCenterStatsTabContext, RefreshableContext,
    FIELD(TotalBase), FIELD(TotalArmy), FIELD(TotalTraps), FIELD(BaseDefenceBonusDescriptionList),
    FIELD(SectorDefenceBonuses))

using State = DefenceSourceContext::State;

/// Shows something that defends the base, with a button if the player can improve it. It can make all defenders
/// stronger by a percentage (`Base`), fight with its own `Power`, or do both. The text is then "+5%, power 200", for
/// example.
void DefenceSourceContext::Set(const State& state) {
    Name.Set(state.Name);
    Picture.Set(state.Picture);
    String bonuses = state.Base ? "+" + FormatHelper::Percent(*state.Base) : "";
    if (state.Power) {
        const double power = std::trunc(*state.Power);
        bonuses = state.Base ? bonuses + ", " + Localized("forms-buildingShop-robotPower", power)
                             : Localized("forms-defenseDepot-power", power);
    }
    Bonuses.Set(bonuses);
    AdditionalText.Set(state.Hint);
    ShowButton.Set(static_cast<bool>(state.OnClick));
    _onClick = state.OnClick;
}

/// Refreshes the tab when something changes that protects the base.
void DefenseCenterStatsTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Sector().OnBuildingFinished);
    Subscriber.Enable(user.DefenseCenter().OnChanged);
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.Enable(user.Technologies().OnChanged);
    Subscriber.Enable(user.ExternalBuildings().OnChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.Enable(user.Troops().Factory().OnTroopsOrderChanged);
    Subscriber.EnableOnNormalized(user);
}

void DefenseCenterStatsTabContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (MarketOfferContext::ShowTimesLeft(user, *SectorDefenceBonuses)) MarkAsDirty();
}

static String UpgradesLeft(int32_t count) {
    return count > 0 ? Localized("forms-defenseDepot-upgradesLeft", count) : "";
}

/// Opens the shop for a slot. If `replacedRobot` isn't null, the player can buy a new robot that replaces it.
static void OpenShop(int32_t slotId, const Ref<SceneObject>& replacedRobot = nullptr) {
    const auto state = New<BuildingShopState>();
    state->SlotId = slotId;
    if (replacedRobot) state->CurrentRobotRef = UserRef(AppModel::ReadUser(), replacedRobot);
    AppViewModel::Forms()->Open(state);
}

/// Opens the shop for the first empty slot of this kind. If all slots are occupied, calls `openBuilding` with the
/// buildings in these slots.
template <class OpenBuilding>
static void OpenShopOrBuildings(SlotKindId kind, OpenBuilding openBuilding) {
    const auto user = AppModel::ReadUser();
    auto buildings = List<Ref<SceneObject>>::New();
    for (const int32_t slot : user.Sector().GetSlotIdsByKindId(kind)) {
        const auto building = user.Sector().GetBuildingOnSlot(slot);
        if (!building) return OpenShop(slot);
        buildings.Add(building);
    }
    openBuilding(user, buildings);
}

/// Opens the shop for an empty slot. If all slots are occupied, opens the turret with the lowest level.
static void OpenTurret() {
    OpenShopOrBuildings(SlotKindId::Turrets, [](const UserReadGuard& user, const List<Ref<SceneObject>>& turrets) {
        if (const auto lowest = turrets.FindMin(&SceneObject::Level))
            FormManagerExtensions::OpenBuilding(UserRef(user, lowest));
    });
}

static int32_t DefencePointsOf(const SceneObject& robot) {
    constexpr int32_t FirstLevel = 1;
    const auto level = robot.Type()->BuildingInfo->GetLevelInfo(FirstLevel);
    return level ? level->DefenceBonusPoints.value_or(0) : 0;
}

/// Opens the shop for an empty slot. If there is none, the shop offers a replacement for the weakest robot. Robots that
/// are broken or unfinished can't be replaced, so their own screen opens.
static void OpenRobot() {
    OpenShopOrBuildings(SlotKindId::Robots, [](const UserReadGuard& user, const List<Ref<SceneObject>>& robots) {
        const auto isReady = [](const SceneObject& robot) {
            return robot.IsBuilt() && !robot.InProgress() && !robot.BuildingInfo->Broken;
        };
        // Prefer intact robots to broken ones. Among them, prefer the weakest one, and then a finished one.
        const auto weakest = robots.FindMin([&](const auto& robot) {
            return std::tuple(robot->BuildingInfo->Broken, DefencePointsOf(*robot), !isReady(*robot));
        });
        if (!weakest) return;
        if (isReady(*weakest))
            OpenShop(weakest->GraphicsInfo->SlotId, weakest);
        else
            FormManagerExtensions::OpenBuilding(UserRef(user, weakest));
    });
}

/// Some types of outposts defend the base. Opens the player's defensive outpost with the lowest level. If the player
/// has none, or only broken ones, opens the list of outposts in the shop. In names, an outpost is an
/// `ExternalBuilding`.
static void OpenExternalBuilding() {
    const auto buildings = AppModel::ReadUser().DefenseCenter().GetBuiltDefenceExternalBuildings();
    const bool areAllBroken = buildings.All([](const auto& building) { return building->IsBroken; });
    const auto lowest = areAllBroken ? nullptr : buildings.FindMin([](const auto& building) {
        return building->ConstructionInfo->Level;
    });
    if (lowest && lowest->SlotId)
        AppViewModel::Forms()->Open(New<ExternalBuildingFormState>(*lowest->SlotId, ExternalBuildingTab::Info));
    else
        BuildingShopContext::OpenOutposts();
}

namespace {

/// Lists everything that defends the base. Each kind of source has its own function. A source has no button if the
/// player can't improve it any more.
class SourceMaker {
public:
    SourceMaker(const UserReadGuard& user, const DefenseCenterStatsTabContext::Links& links)
        : _user(user), _sector(user.Sector()), _center(user.DefenseCenter()), _links(links) {}

    List<State> Make() {
        if (Features()->Unit->SectorTrapsEnabled) AddTraps();
        AddGate();
        AddSlots("forms-defenseDepot-source-turrets", "Troops/122", SlotKindId::Turrets,
                 _center.GetPossibleTurretUpgradesCount() - _center.GetCurrentUpgradedLevelsTurretsCount(),
                 &OpenTurret);
        AddSlots("forms-defenseDepot-source-robots", "Troops/88", SlotKindId::Robots,
                 _center.GetPossibleRobotsUpgradesCount() - _center.GetCurrentUpgradedLevelsRobotsCount(), &OpenRobot);
        AddSkin();
        AddDecor();
        AddProtocols();
        AddExternalBuildings();
        AddRadar();
        AddOtherBuildings();
        return _sources;
    }

private:
    /// Returns the bonus that the buildings in this kind of slot give to all defenders, in percent. Without a `kind`,
    /// returns the total bonus of the base.
    double BaseOf(std::optional<SlotKindId> kind) const {
        return RoundHalfToEven(_sector.GetTotalDefencePointBonus(kind, SceneLayer::Default), 1);
    }
    double ArmyOf(SlotKindId kind) const {
        return static_cast<double>(_sector.GetSectorDefence(kind, SceneLayer::Default));
    }
    /// Converts defence points to a bonus in percent. Includes the active effect that strengthens the whole base.
    double FromPoints(double points) const {
        const double effect = 1 + _user.Effect().GetPowerEffect(EffectTypeId::SectorDefensePowerBonus) / 100;
        return RoundHalfToEven(_center.ConvertDefenceBonusToPercentage(points) * effect, 1);
    }

    /// Adds one entry for each type of trap. `Power` is the total power of the player's traps of this type. The button
    /// opens the tab where the player can build more of them.
    void AddTraps() {
        const auto& ownTraps = _user.Troops().GetTraps();
        for (const auto& type : StaticData::Current()->SceneObjectTypes) {
            if (!type->IsTroop() || !type->TroopsInfo->IsTrap()) continue;
            const int64_t count = ownTraps ? ownTraps->CountByType.GetValueOrDefault(type->Id) : 0;
            const bool canBuildMore = count < _user.Troops().GetTroopsLimit(type->Id);
            const Action<> open = [openTraps = _links.OpenTraps, id = type->Id] { openTraps.SafeInvoke(id); };
            _sources.Add({.Name = LocalizedText::TextOf(type->Name),
                          .Picture = Format("Troops/{0}", type->Id),
                          .Power = static_cast<double>(count) * std::trunc(_user.Troops().GetTrapPower(*type)),
                          .OnClick = canBuildMore ? open : nullptr});
        }
    }

    /// Adds the gate of the base, with a button that opens its screen.
    void AddGate() {
        const auto gate = _sector.Buildings().FirstOrDefault([](const auto& building) {
            const auto type = building->Type();
            return type && type->BuildingInfo && type->BuildingInfo->SlotKind == SlotKindId::Gate;
        });
        if (!gate) return;
        const int32_t remainingUpgrades = gate->MaxLevel() - gate->Level();
        const Action<> open = [ref = UserRef(_user, gate)] { FormManagerExtensions::OpenBuilding(ref); };
        _sources.Add({.Name = Localized("forms-defenseDepot-source-gates"),
                      .Picture = Format("Buildings/{0}Normal", gate->TypeId),
                      .Base = BaseOf(SlotKindId::Gate),
                      .Hint = UpgradesLeft(remainingUpgrades),
                      .OnClick = remainingUpgrades > 0 ? open : nullptr});
    }

    /// Adds one entry for all buildings in slots of this kind. The entry has a button only if a slot is empty or a
    /// building can be upgraded. The button calls `open`.
    void AddSlots(const char* name, const char* picture, SlotKindId kind, int32_t remainingUpgrades, void (*open)()) {
        const bool canImprove = remainingUpgrades > 0 || _sector.GetEmptySlotsCountByKindId(kind) > 0;
        _sources.Add({.Name = Localized(name),
                      .Picture = picture,
                      .Base = BaseOf(kind),
                      .Power = ArmyOf(kind),
                      .Hint = UpgradesLeft(remainingUpgrades),
                      .OnClick = canImprove ? Action<>(open) : nullptr});
    }

    /// Adds the skin of the base. Its button opens the player's skins, or the market if the player has none.
    void AddSkin() {
        // Show the visible skin, whether it is temporary or permanent.
        const auto type = StaticData::GetSectorSkinType(_sector.GetSkinTypeId());
        const double points = type ? type->DefenceBonusPoints.value_or(0) : 0;
        const bool hasItems = BlackMarketItemsProvider::ItemsCountByCategories(_user, Categories::Skins) > 0;
        const Action<> open = [form = hasItems ? FormType::MyItemsForm : FormType::BlackMarketForm] {
            AppViewModel::Forms()->Open(form, New<BlackMarketState>(Categories::Skins));
        };
        _sources.Add({.Name = Localized("forms-defenseDepot-source-skin"),
                      .Picture = "Map/Look1",
                      .Base = type ? std::optional(FromPoints(points)) : std::nullopt,
                      .OnClick = _sector.HasActiveSkin() ? nullptr : open});
    }

    /// Adds one entry for all decorations. It has a button if a slot is empty and the player hasn't built every type
    /// yet. Each type can be built only once.
    void AddDecor() {
        constexpr int32_t FirstLevel = 1;
        const auto allTypes = StaticData::Current()->SceneObjectTypes.Where(
            [](const auto& type) { return type->IsBuilding() && type->BuildingInfo->SlotKind == SlotKindId::Decor; });
        const auto builtTypes =
            allTypes.Where([&](const auto& type) { return _sector.GetBuildingByType(type->Id) != nullptr; });
        double points = 0;
        for (const auto& type : builtTypes)
            if (const auto level = type->BuildingInfo->GetLevelInfo(FirstLevel))
                points += level->DefenceBonusPoints.value_or(0);
        const bool hasEmptySlot = _sector.GetEmptySlotsCountByKindId(SlotKindId::Decor) > 0;
        const Action<> open = [] {
            const auto doNothing = [](const UserReadGuard&, const List<Ref<SceneObject>>&) {};
            OpenShopOrBuildings(SlotKindId::Decor, doNothing);
        };
        _sources.Add({.Name = Localized("forms-defenseDepot-source-decor"),
                      .Picture = "Rewards/Place",
                      .Base = FromPoints(points),
                      .OnClick = hasEmptySlot && builtTypes.Count() < allTypes.Count() ? open : nullptr});
    }

    /// Adds one entry for all protocols of the defence centre. The button opens the tab where the player can buy them.
    void AddProtocols() {
        if (!Features()->DefenseCenter->Enabled) return;
        int32_t remainingLevels = 0;
        for (const auto& type : _center.GetDefenseCenterTechTypes()) {
            const auto learned = _center.GetLearnedTechnology(type->Id);
            remainingLevels += type->DefenseCenterTechInfo->LevelsCount() - (learned ? learned->Level() : 0);
        }
        _sources.Add({.Name = Localized("forms-defenseDepot-source-protocols"),
                      .Picture = "Rewards/Folder",
                      .Base = _center.ConvertDefenceBonusToPercentage(_center.GetDefenseCenterBonus()),
                      .Hint = UpgradesLeft(remainingLevels),
                      .OnClick = remainingLevels > 0 ? _links.OpenBonuses : nullptr});
    }

    /// Adds the outposts that defend the base. There are two types of them, and each type can be built once.
    void AddExternalBuildings() {
        const auto& external = _user.ExternalBuildings();
        if (!external.HasData()) return;
        constexpr int32_t TypesCount = 2;
        const auto buildings = _center.GetBuiltDefenceExternalBuildings();
        const int32_t remainingUpgrades = buildings.Where(&ExternalBuilding::IsActive).Sum([](const auto& building) {
            return building->Type()->LevelsCount() - building->ConstructionInfo->Level;
        });
        const bool hasFreeSlot =
            external.GetCurrentSlotsLimit() > external.GetOccupiedSlotsCount() ||
            _user.BlackMarket().HasItems(static_cast<int32_t>(BlackMarketItemId::AdditionalExternalSlot));
        const bool canBuild = hasFreeSlot && buildings.Count() < TypesCount;
        const bool hasWorkingRobot = buildings.Any([](const auto& building) {
            return ExternalBuildingTypeIdExtensions::IsRobot(building->TypeId) && !building->IsBroken;
        });
        const bool hasButton = canBuild || remainingUpgrades > 0 || hasWorkingRobot;
        _sources.Add({.Name = Localized("forms-defenseDepot-source-external"),
                      .Picture = "Map/OutsideTower",
                      .Power = external.GetTowerDefenceTotal(),
                      .Hint = UpgradesLeft(remainingUpgrades),
                      .OnClick = hasButton ? Action<>(&OpenExternalBuilding) : nullptr});
    }

    /// Adds the radar. Only some of its levels improve the defence, so the hint names the next one of these levels.
    void AddRadar() {
        const auto radar = _sector.GetBuildingByType(BuildingTypeId::BuildingIdIndustrialRadar);
        if (!radar) return;
        const Action<> open = [] { Service<IFormOpener>()->OpenRadarBuildingInfoTab(); };
        const int32_t nextLevel = FindNextDefenceLevel(*radar);
        _sources.Add({.Name = Localized("forms-defenseDepot-source-radar"),
                      .Picture = "Places/Radar",
                      .Base = FromPoints(_center.GetRadarDef()),
                      .Hint = nextLevel > 0 ? Localized("forms-defenseDepot-baseStatsTab-buildingUpgrade", nextLevel)
                                            : "",
                      .OnClick = radar->Level() < radar->MaxLevel() ? open : nullptr});
    }
    /// Returns the next level that improves the defence, or 0 if there is none.
    int32_t FindNextDefenceLevel(const SceneObject& building) const {
        for (int32_t level = building.Level() + 1; level <= building.MaxLevel(); ++level)
            if (GetBuildingBonuses(_user, *building.Type(), level).Any([](const BuildingBonus& bonus) {
                    return bonus.Type == BuildingBonusType::DefenceBonusPercent;
                }))
                return level;
        return 0;
    }

    /// Adds the walls and all other buildings that have no entry of their own, so that the entries add up to the total.
    void AddOtherBuildings() {
        const double listed = _sources.Sum([](const State& source) { return source.Base.value_or(0); });
        const double rest = RoundHalfToEven(BaseOf({}) - listed, 1);
        if (rest <= 0) return;
        _sources.Add({.Name = Localized("forms-defenseDepot-source-other"),
                      .Picture = Format("Buildings/{0}Normal", BuildingTypeId::BuildingIdWallLevel1),
                      .Base = rest});
    }

    const UserReadGuard& _user;
    const SectorWrapper& _sector;
    const DefenseCenterWrapper& _center;
    const DefenseCenterStatsTabContext::Links& _links;
    List<State> _sources = List<State>::New();
};

}

/// Shows the total defence of the base, everything that contributes to it, and the items that strengthen it.
void DefenseCenterStatsTabContext::Refresh(const UserReadGuard& user) {
    const auto& sector = user.Sector();
    const bool hasTraps = Features()->Unit->SectorTrapsEnabled;
    TotalBase.Set("+" +
                  FormatHelper::Percent(RoundHalfToEven(sector.GetTotalDefencePointBonus({}, SceneLayer::Default), 1)));
    TotalArmy.Set(sector.GetSectorDefence({}, SceneLayer::Default));
    TotalTraps.Set(hasTraps ? ToInt64(sector.GetTotalTrapsDefence()) : 0);
    BaseDefenceBonusDescriptionList->Set(SourceMaker(user, _links).Make());
    SectorDefenceBonuses->Set(user, MarketOffers::Get(user, Categories::SectorDefence, MarketView::AllItems));
}

}
