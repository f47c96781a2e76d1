#pragma once

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

/// \file
/// Parameters for opening the screens of the black market.

namespace vantrel {

class TemporarySkin;
class UserNote;

/// Categories of items that the black market sells or that the player owns.
VANTREL_ENUM(Categories, int32_t,
    UpgradeItems = 0, VipItems = 1, InventoryKeys = 2, Teleports = 3, GemChests = 4, GemChestsDiscount = 5,
    GemRemovals = 6, Skins = 7, SpecialItems = 8, ProtoCrystals = 9, Artefacts = 10, MiscItems = 11, Hospital = 12,
    UraniumKits = 13, TitaniteKits = 14, MoneyKits = 15, StrategyTroops = 16, AttackingTroops = 17,
    DefensiveTroops = 18, ActiveItems = 19, UnitsBoost = 20, SectorItems = 21, ResourceItems = 22, ReturnArmyItem = 23,
    CancelUnit = 24, ConsumptionBoosts = 25, UnitsAutoHideItem = 26, ArmyPowerBoosts = 27, SectorShield = 28,
    ResetDailyItem = 29, NewLocationsItem = 30, BlueLightItem = 31, ConstructionItems = 32, ConstructionBlocks = 33,
    SpecialTroops = 34, AdditionalWorker = 35, UnitTravelBoost = 36, AdditionalRaidLocations = 37,
    TemporaryImprovements = 38, MissionChest = 39, ActiveTemporaryWorker = 40, ActiveTemporaryResearcher = 41,
    ActiveTemporaryBreaker = 42, ActiveVipActivators = 43, ActiveAttackPowerBoost = 44, ActiveDefencePowerBoost = 45,
    ActiveSectorProtectionItems = 46, ActiveResourceAcceleration = 47, ActiveMoneyConsumption = 48, ActiveResource = 49,
    CombatBoosts = 50, ScrewKits = 51, CrystalPack = 52, EmitterBoosts = 53, InfantryTroops = 54, TechnicTroops = 55,
    ExpBoosts = 56, MiningBoosts = 57, TroopsHiringBoosts = 58, ActiveExpBoost = 59, ExternalSlotActivators = 60,
    FakeArmy = 61, UnitsExpBoost = 62, UpgradePointsRedistributor = 63, UnitsLevelUpPoints = 64,
    CooperativeAttackItems = 65, SectorDefence = 66, NewLoyaltyProgram = 67, Generals = 68, DustItems = 69,
    GachaChests = 70, AutoCompliteSpecialQuests = 71, AdditionalExternalSlots = 72, ScrewsBoost = 73,
    BunkerTroopsCapacity = 74, FuturePlasmaKits = 75, BlackCrystalPack = 76, VipActivators = 77, VipPoints = 78,
    BoostsSendingTroops = 79, Boosts = 80, ResourceAcceleration = 81, FutureBoosts = 82, TrainingBoosts = 83)

/// Parameters for opening `FormType::BlackMarketForm` and `FormType::MyItemsForm`. The player buys items on the first
/// screen and uses them on the second one.
class BlackMarketState : public Object {
public:
    /// The expanded category. The screen updates this field, so that the category is still expanded when the player
    /// returns.
    Categories CategoryToOpen;
    /// True until the screen has expanded `CategoryToOpen`. Later refreshes don't expand the category again.
    bool IsToOpen = true;
    /// The number of new items by item id, for example after a reward. The caller may not know the category of these
    /// items. It then sets `CategoryToOpen` to `MiscItems`, and the screen opens the category that contains them.
    Dictionary<int32_t, int32_t> NewItems;
    explicit BlackMarketState(Categories category, const Dictionary<int32_t, int32_t>& newItems = nullptr)
        : CategoryToOpen(category), NewItems(newItems) {}
};

/// Opens the screen that shows a skin for the player's base, or the skin that another player uses.
class TemporarySkinInfoState : public StateFor<FormType::TemporarySkinInfoForm> {
public:
    Ref<const UserNote> Note;
    Ref<const TemporarySkin> Skin;
    /// If true, the screen shows a button that opens an offer with this skin. The button stays hidden if there is no
    /// such offer.
    bool IsBuyable = false;
};

}
