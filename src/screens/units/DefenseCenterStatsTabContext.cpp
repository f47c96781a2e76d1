/*
 * Builds the rows that explain where the defence of the base comes from, together with the totals
 * above them. `Refresh` reads the player's data, collects one `State` per source in a local list
 * and hands this list over at the end; `DefenceSourceContext::Set` then turns each state into
 * text. A row gets a button only if its state has an action, so `Refresh` decides there whether
 * the source can still be improved. The static `Open...` functions run at the click, not during
 * the refresh, and read the player's data again to find the slot or building to open.
 */
#include "screens/units/DefenseCenterStatsTabContext.h"

#include <cmath>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/BuildingKinds.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticSlotData.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/economy/DefenseCenterTechTypeInfo.h"
#include "model/economy/DefenseCenterWrapper.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/TroopsWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/Troops.h"
#include "model/sector/TroopsFactoryWrapper.h"
#include "screens/buildings/BuildingShopContext.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormOpener.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/MapSettings.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/AppViewModelOf.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(DefenceSourceContext, Context, "Assets.Mobile.ViewModel.Base.Forms.DefenseCenter.Bonuses.DefenseCenterBonusDescriptionContextBase",
    FIELD(Name), FIELD(Bonuses), FIELD(AdditionalText), FIELD(ShowButton), METHOD(OnClick))
VANTREL_TYPE(DefenseCenterStatsTabContext, RefreshableContext, "Assets.Mobile.ViewModel.Base.Forms.DefenseCenter.Tabs.DefenseCenterStatsTabContext",
    FIELD(TotalBase), FIELD(TotalArmy), FIELD(TotalTraps), FIELD(BaseDefenceBonusDescriptionList))

using State = DefenceSourceContext::State;

template <class... Args>
static String Text(const char* key, const Args&... args) {
    return Localizer::Instance()->Localize(key, args...);
}
// Turns a factor into a percentage with one decimal place: 0.1234 becomes 12.3.
static double Percent(double factor) { return RoundHalfToEven(factor * 100, 1); }

// `Base` and `Power` are optional, and a missing value differs from 0: a `Base` of 0 still shows
// "+0%", while a missing one shows nothing. With a `Base` of 12.5 and a `Power` of 340.9, the text
// is "+12.5%, " followed by the power text for 340.
void DefenceSourceContext::Set(const State& state) {
    Name.Set(state.Name);
    String bonuses = state.Base ? Format("+{0}%", *state.Base) : "";
    if (state.Power) {
        const auto power = Text("forms-defenseDepot-power", std::trunc(*state.Power));
        bonuses = state.Base ? bonuses + ", " + power : power;
    }
    Bonuses.Set(bonuses);
    AdditionalText.Set(state.Hint);
    ShowButton.Set(static_cast<bool>(state.OnClick));
    _onClick = state.OnClick;
}

// A new source in `Refresh` also needs its change event here, or its row can stay outdated.
void DefenseCenterStatsTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Sector().OnBuildingFinished);
    Subscriber.Enable(user.DefenseCenter().OnChanged);
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.Enable(user.Technologies().OnChanged);
}

// Returns "" for 0 and for negative numbers, so a fully upgraded source has no hint.
static String UpgradesLeft(int32_t count) { return count > 0 ? Text("forms-defenseDepot-upgradesLeft", count) : ""; }

// Pass `robot` if the slot is occupied and the shop should offer a replacement. For an empty slot,
// `CurrentRobotRef` stays unset.
static void OpenShop(int32_t slotId, const Ref<SceneObject>& robot = nullptr) {
    const auto state = New<BuildingShopState>();
    state->SlotId = slotId;
    if (robot) state->CurrentRobotRef = UserRef(AppModel::ReadUserOrUseCurrent(), robot);
    AppViewModel::Forms()->Open(FormType::BuildingShopForm, state);
}

/// The first empty slot of that kind, or else what `choose` makes of the buildings there.
template <class Choose>
static void OpenSlots(SlotKindId kind, Choose choose) {
    const auto user = AppModel::ReadUserOrUseCurrent();
    auto buildings = List<Ref<SceneObject>>::New();
    for (const int32_t slot : user.Sector().GetSlotIdsByKindId(kind)) {
        const auto building = user.Sector().GetBuildingOnSlot(slot);
        // Ends the search at once, so `choose` runs only if no slot is empty. If slot 4 of 3, 4
        // and 5 is empty, the shop opens for 4 and slot 5 isn't looked at. Without any slots of
        // this kind, `choose` gets an empty list and must cope with it.
        if (!building) return OpenShop(slot);
        buildings.Add(building);
    }
    choose(user, buildings);
}

static void OpenTurret() {
    OpenSlots(SlotKindId::Turrets, [](const UserReadGuard& user, const List<Ref<SceneObject>>& turrets) {
        if (const auto lowest = turrets.FindMin(&SceneObject::Level)) FormManagerExtensions::OpenBuilding(UserRef(user, lowest));
    });
}

// Robots are compared by the points of level 1 of their type, whatever level the robot itself has.
// Missing level data or points count as 0.
static int32_t DefencePointsOf(const SceneObject& robot) {
    const auto level = robot.Type()->BuildingInfo->GetLevelInfo(1);
    return level ? level->DefenceBonusPoints.value_or(0) : 0;
}
/// The weakest robot can be replaced by the most better ones.
static void OpenRobot() {
    OpenSlots(SlotKindId::Robots, [](const UserReadGuard&, const List<Ref<SceneObject>>& robots) {
        // Broken robots are no candidates. With robots of 40, 10 (broken) and 25 points, the one
        // with 25 is offered for replacement. If all are broken, nothing opens.
        const auto sound = robots.Where([](const auto& robot) { return !robot->BuildingInfo->Broken; });
        if (const auto weakest = sound.FindMin([](const auto& robot) { return DefencePointsOf(*robot); }))
            OpenShop(weakest->GraphicsInfo->SlotId, weakest);
    });
}

static void OpenExternalBuilding() {
    const auto buildings = AppModel::ReadUserOrUseCurrent().DefenseCenter().GetBuiltDefenseExternalBuildings();
    const auto lowest = buildings ? buildings.FindMin([](const auto& building) { return building->ConstructionInfo->Level; }) : nullptr;
    // Without a built external building, or if the lowest one has no slot, the shop opens on its
    // tab for outside buildings instead.
    if (lowest && lowest->SlotId)
        AppViewModel::Forms()->Open(FormType::ExternalBuildingForm, New<ExternalBuildingFormState>(*lowest->SlotId, ExternalBuildingTab::Info));
    else
        AppViewModel::Forms()->Open(FormType::BuildingShopForm, FormNavigation::OpenTab(static_cast<int32_t>(BuildingShopContext::Tab::OutsideBuildings)));
}

// Adds a row for every trap type, even if the player has none of these traps, so that the first
// ones can be ordered from here.
void DefenseCenterStatsTabContext::AddTraps(const UserReadGuard& user, Sources& sources) const {
    const auto& own = user.Troops().GetTraps();
    for (const auto& type : StaticData::Current()->SceneObjectTypes) {
        if (!type->IsTroop() || !type->TroopsInfo->IsTrap()) continue;
        const int64_t count = own ? own->CountByType.GetValueOrDefault(type->Id) : 0;
        // Copies the callback and the id, because the action runs long after this loop has ended.
        const Action<> open = [openTraps = _links.OpenTraps, id = type->Id] { openTraps.SafeInvoke(id); };
        // The power of one trap is rounded down before the multiplication: 3 traps of 12.7 give
        // 36, not 38. The button disappears once the count reaches the limit for this type.
        sources.Add({.Name = LocalizedText::TextOf(type->Name),
                     .Power = static_cast<double>(count) * std::trunc(user.Troops().GetTrapPower(*type)),
                     .OnClick = count < user.Troops().GetTroopsLimit(type->Id) ? open : nullptr});
    }
}

void DefenseCenterStatsTabContext::Refresh(const UserReadGuard& user) {
    const auto& sector = user.Sector();
    const auto& center = user.DefenseCenter();
    const auto data = StaticData::Current();
    const auto baseOf = [&](SlotKindId kind) { return Percent(sector.GetTotalDefencePointBonus(kind, SceneLayer::Default)); };
    const auto armyOf = [&](SlotKindId kind) { return static_cast<double>(sector.GetSectorDefence(kind, SceneLayer::Default)); };
    // The effect is a percentage, so 20 gives a factor of 1.2.
    const double effect = 1 + user.Effect().GetPowerEffect(EffectTypeId::SectorDefensePowerBonus) / 100;
    // For sources that are known only in points. Rounds last, after the effect is applied: points
    // worth 10% become 12% with a factor of 1.2.
    const auto fromPoints = [&](double points) { return RoundHalfToEven(center.ConvertDefenseBonusToPercentage(points) * effect, 1); };
    const bool hasTraps = AppModel::Settings().Features()->Unit->SectorTrapsEnabled;

    TotalBase.SetFormat("+{0}%", Percent(sector.GetTotalDefencePointBonus({}, SceneLayer::Default)));
    TotalArmy.Set(sector.GetSectorDefence({}, SceneLayer::Default));
    TotalTraps.Set(hasTraps ? ToInt64(sector.GetTotalTrapsDefence()) : 0);

    auto sources = Sources::New();
    if (hasTraps) AddTraps(user, sources);
    const auto gate = sector.Buildings().FirstOrDefault([](const auto& building) {
        const auto type = building->Type();
        return type && type->BuildingInfo && type->BuildingInfo->SlotKind == SlotKindId::Gate;
    });
    // Captures a `UserRef` by value, not `user`, because the read guard belongs to this refresh
    // and the click comes later.
    const auto openBuilding = [&](const Ref<SceneObject>& building) -> Action<> {
        return [ref = UserRef(user, building)] { FormManagerExtensions::OpenBuilding(ref); };
    };
    // Without a gate there is no row. A gate at level 17 of 20 has 3 upgrades left and keeps its
    // button; at the highest level, both the hint and the button go.
    if (gate) {
        const int32_t left = gate->MaxLevel() - gate->Level();
        sources.Add({Text("forms-defenseDepot-source-gates"), baseOf(SlotKindId::Gate), {}, UpgradesLeft(left),
                     left > 0 ? openBuilding(gate) : nullptr});
    }
    const auto addSlots = [&](const char* name, SlotKindId kind, int32_t left, void (*open)()) {
        // An empty slot is enough for a button, even if the existing buildings are fully upgraded.
        // The row then has no hint, and `OpenSlots` leads to the empty slot.
        const bool isOpen = left > 0 || sector.GetEmptySlotsCountByKindId(kind) > 0;
        sources.Add({Text(name), baseOf(kind), armyOf(kind), UpgradesLeft(left), isOpen ? Action<>(open) : nullptr});
    };
    addSlots("forms-defenseDepot-source-turrets", SlotKindId::Turrets,
             center.GetPossibleTurretUpgradesCount() - center.GetCurrentUpgradedLevelsTurretsCount(), &OpenTurret);
    addSlots("forms-defenseDepot-source-robots", SlotKindId::Robots,
             center.GetPossibleRobotsUpgradesCount() - center.GetCurrentUpgradedLevelsRobotsCount(), &OpenRobot);

    const bool hasSkin = sector.HasActiveSkin();
    const Action<> openSkins = [] { AppViewModel::Forms()->Open(FormType::MyItemsForm); };
    // This row stays without an active skin, too: it then has no percentage, but a button that
    // leads to the player's items. With an active skin it is the other way round.
    sources.Add({.Name = Text("forms-defenseDepot-source-skin"),
                 .Base = hasSkin ? std::optional(fromPoints(sector.GetCitySkinDefencePower())) : std::nullopt,
                 .OnClick = hasSkin ? nullptr : openSkins});

    const auto decor = data->SceneObjectTypes.Where([](const auto& type) { return type->IsBuilding() && type->BuildingInfo->SlotKind == SlotKindId::Decor; });
    // Counts types, not buildings: two copies of the same decoration add their points once and
    // count once in the comparison with `decor` below.
    const auto built = decor.Where([&](const auto& type) { return sector.GetBuildingByType(type->Id, 0) != nullptr; });
    double decorPoints = 0;
    for (const auto& type : built)
        if (const auto level = type->BuildingInfo->GetLevelInfo(1)) decorPoints += level->DefenceBonusPoints.value_or(0);
    // Only an empty slot is a target here; there is no choice among decorations that are already
    // built.
    const Action<> openDecor = [] { OpenSlots(SlotKindId::Decor, [](const UserReadGuard&, const List<Ref<SceneObject>>&) {}); };
    sources.Add({.Name = Text("forms-defenseDepot-source-decor"),
                 .Base = fromPoints(decorPoints),
                 .OnClick = built.Count() < decor.Count() ? openDecor : nullptr});

    int32_t toLearn = 0;
    for (const auto& type : center.GetDefenseCenterTechTypes()) {
        const auto learned = center.GetLearnedTechnology(type->Id);
        // A technology that isn't learned yet counts with all its levels. Level 2 of 5 in one and
        // nothing of 4 in another give 3 + 4 = 7.
        toLearn += type->DefenseCenterTechInfo->LevelsCount() - (learned ? learned->Level() : 0);
    }
    sources.Add({Text("forms-defenseDepot-source-protocols"), center.ConvertDefenseBonusToPercentage(center.GetDefenseCenterBonus()), {},
                 UpgradesLeft(toLearn), toLearn > 0 ? _links.OpenBonuses : nullptr});

    if (const auto external = center.GetBuiltDefenseExternalBuildings()) {
        // Only active buildings count for the hint.
        const auto active = external.Where(&ExternalBuilding::IsActive);
        const int32_t left = active.Sum([](const auto& building) { return building->Type()->LevelsCount() - building->ConstructionInfo->Level; });
        // Unlike the other rows, this one keeps its button when no upgrades are left.
        sources.Add({.Name = Text("forms-defenseDepot-source-external"), .Power = user.ExternalBuildings().GetTowerDefenceTotal(), .Hint = UpgradesLeft(left), .OnClick = Action<>(&OpenExternalBuilding)});
    }
    // As with the gate, the row exists only if the building does, and the button only below the
    // highest level.
    if (const auto radar = sector.GetBuildingByType(BuildingTypeId::BuildingIdIndustrialRadar, 0)) {
        const Action<> openRadar = [] { AppViewModelOf<IFormOpener>::Impl()->OpenRadarBuildingInfoTab(); };
        sources.Add({.Name = Text("forms-defenseDepot-source-radar"),
                     .Base = fromPoints(center.GetRadarDef()),
                     .OnClick = radar->Level() < radar->MaxLevel() ? openRadar : nullptr});
    }
    // The rows appear in the order in which they were added above.
    BaseDefenceBonusDescriptionList->Set(sources);
}

}
