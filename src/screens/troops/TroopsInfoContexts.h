#pragma once

#include "screens/controls/AvatarContexts.h"
#include "screens/troops/CooperativeAttacksHelper.h"
#include "screens/troops/TroopsPowerInfo.h"

namespace vantrel {

class GeneralsElementsPresence;
class RaidLocation;
enum class ExternalBuildingTypeId : int32_t;

/// An outpost, which is a building that a player owns outside of the base on the world map.
struct Outpost {
    ExternalBuildingTypeId TypeId;
    int32_t Level;

    /// Returns the outpost in a slot of the player `ownerId`, or null if the slot is empty or the client hasn't loaded
    /// the outpost's data.
    static std::optional<Outpost> Find(const UserReadGuard& user, int64_t ownerId, int32_t slotId);
};

/// The header above a group of troops. Shows their location or target and their owner.
class TroopsInfoHeaderContext : public Context {
    VANTREL_OBJECT(TroopsInfoHeaderContext)
public:
    StringProperty Name, MapPos, OwnerText;
    BoolProperty IsUserOwner;
    Child<AvatarExtendedContext> AvatarContext;
    /// The order of the troops, as a `UnitOrderId`. The header shows a picture for it.
    IntProperty TroopsOrderIdIndex;
    /// The losses that the selected troops can expect at a raid location, from 1 (low) to 4 (all troops). 0 if there is
    /// no forecast.
    IntProperty Danger;

    /// Shows a forecast of the losses that the selected troops can expect at a raid location. `strength` is a value of
    /// `Danger` from 1 to 4.
    void SetForecast(const RaidLocation& raid, int32_t strength);
    /// Shows how strong the enemies in a raid location are compared with all troops at the player's base. Use this if
    /// no forecast is possible.
    void SetGarrison(const RaidLocation& raid);
    /// Shows the owner and the place of the troops. If they aren't known yet, the previous text stays. `loadLocations`
    /// requests unknown locations from the server. It can be null.
    void Set(const UserReadGuard& user, const TroopsFilterSettings& settings, TroopsFilterCategories category,
             const Action<>& loadLocations);

private:
    /// Shows the location of the troops. Returns false if it isn't known.
    bool ShowPlace(const UserReadGuard& user, const TroopsFilterSettings& settings, const Action<>& loadLocations);
    bool ShowRaid(const UserReadGuard& user, int64_t raidId);
    bool ShowLocation(const UserReadGuard& user, int64_t targetId, const Action<>& loadLocations);
    bool ShowExternalSlot(const UserReadGuard& user, const TroopsFilterSettings& settings);
    bool ShowPlayer(const UserReadGuard& user, int64_t userId);
};

/// The total number and power of a group of troops.
class TroopsInfoParametersContext : public Context {
    VANTREL_OBJECT(TroopsInfoParametersContext)
public:
    LongProperty TroopsAmount;
    StringProperty AttackString, DefenceString, IntelligenceString;
    /// The used and the total capacity of the bunker. "" if there is no limit or the troops are somewhere else.
    StringProperty TotalPower;

    struct State {
        Dictionary<int32_t, int64_t> Troops;
        TroopsFilterCategories TroopsPlaceType{};
        TroopsOwnerType OwnerType{};
        TroopsPower Power = {};
        TroopsPowerInfo Own = {};  // is added to the result
    };
    /// Shows the number and the total power of the troops. `known` contains the attack and the defence if the server
    /// has already calculated them, as for troops in a joint attack. If it is null, they are calculated here.
    void Set(const UserReadGuard& user, const State& state, std::optional<CooperativeAttacksHelper::Power> known = {});
    /// Shows the number and the total power of troops that belong to several players. The total includes bonuses only
    /// for the player's own troops, because the bonuses of others are unknown.
    void Set(const UserReadGuard& user, const List<Ref<Unit>>& units, TroopsFilterCategories place);
    void ResetParams();
};

/// Shows how many generals have each element: rock, paper or scissors.
class GeneralsElementsContext : public Context {
    VANTREL_OBJECT(GeneralsElementsContext)
    BoolProperty IsAny;
    IntProperty Rocks, Papers, Scissors;

    void Set(const GeneralsElementsPresence& presence);
};

/// Shows the number of marches with the player's own troops, and the total power of these troops.
class TroopsCommonInformationContext : public Context {
    VANTREL_OBJECT(TroopsCommonInformationContext)
    StringProperty Count, Attack, Defence, Intelligence;

    void Set(const UserReadGuard& user, const List<Ref<Unit>>& units);
};

}
