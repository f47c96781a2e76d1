#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class GlobalEvent;
class SceneObjectType;

VANTREL_ENUM(StaticDiscountTypeId, int32_t, BlackMarketTroops = 1, Resurrection = 2, Boosters = 3, Gems = 4,
             BuildingUpgradeItems = 5, SectorSkins = 6, DecorativeBuildings = 7, DefensiveAndRobotBuildings = 8,
             MassacreTournamentResurrection = 9, FutureResurrection = 13)

/// A temporary discount that a global event gives.
class Discount : public Object {
public:
    explicit Discount(const Ref<const GlobalEvent>& event);

    const double Value;  // in percent
    const DateTime StartTime;
    const DateTime ExpirationTime;
    const Ref<const GlobalEvent> Event;
};

/// Stores the discounts that the server has announced. If several discounts have the same type, the one that has
/// started first is used until it ends.
class StaticDiscounts : public Object {
public:
    void Set(const List<Ref<const GlobalEvent>>& activeEvents, const List<Ref<const GlobalEvent>>& upcomingEvents);

    /// Returns the active discount of this type, or null if there is none.
    Ref<const Discount> Get(StaticDiscountTypeId typeId) const;
    double Get(StaticDiscountTypeId typeId, double defaultValue) const;
    const List<Ref<const Discount>>& GetAll() const noexcept { return _allDiscounts; }
    /// Returns the number of active discounts. Screens compare this number with the previous one to notice that a
    /// discount has started or ended, because there is no event for this.
    int32_t CountRunning() const;

    // Discounts in percent. They come from the current global event. If it has no such discount, they come from the
    // configuration and can be 0.
    double BlackMarket() const;
    double Resurrection() const;
    double MassacreTournamentResurrection() const;
    double FutureResurrection() const;
    double Boosters() const { return Get(StaticDiscountTypeId::Boosters, 0); }
    double Gems() const { return Get(StaticDiscountTypeId::Gems, 0); }
    double UpgradeItems() const { return Get(StaticDiscountTypeId::BuildingUpgradeItems, 0); }
    double SectorSkins() const { return Get(StaticDiscountTypeId::SectorSkins, 0); }
    double DefensiveAndRobotBuildings() const { return Get(StaticDiscountTypeId::DefensiveAndRobotBuildings, 0); }
    double DecorativeBuildings() const { return Get(StaticDiscountTypeId::DecorativeBuildings, 0); }

    /// Returns the current discount for this building in percent, or an empty value if there is none.
    std::optional<double> TryGetBuildingDiscount(const SceneObjectType& buildingType) const;
    static bool DiscountFitsForBuildingDecorative(const SceneObjectType& buildingType);
    static bool DiscountFitsForBuildingDefensiveAndRobot(const SceneObjectType& buildingType);

private:
    List<Ref<const Discount>> _allDiscounts = List<Ref<const Discount>>::New();
};

}
