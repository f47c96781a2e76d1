#pragma once

#include "screens/controls/AvatarContexts.h"
#include "screens/troops/CooperativeAttacksHelper.h"
#include "screens/troops/TroopsPowerInfo.h"

namespace vantrel {

class GeneralsElementsPresence;

/// Where troops are or go, and whose they are.
class TroopsInfoHeaderContext : public SimpleContext {
    VANTREL_OBJECT(TroopsInfoHeaderContext)
public:
    StringProperty Name, MapPos, OwnerText;
    BoolProperty IsUserOwner;
    Child<AvatarExtendedContext> AvatarContext;
    /// A `UnitOrderId`
    IntProperty TroopsOrderIdIndex;

    /// What isn't known stays as it is. `loadLocations` asks for it and may be absent.
    void Set(const UserReadGuard& user, const TroopsFilterSettings& settings, TroopsFilterCategories category,
             const Action<>& loadLocations);

private:
    /// False when it isn't known.
    bool ShowPlace(const UserReadGuard& user, const TroopsFilterSettings& settings, const Action<>& loadLocations);
    bool ShowExternalSlot(const UserReadGuard& user, const TroopsFilterSettings& settings);
    bool ShowPlayer(const UserReadGuard& user, int64_t userId);
};

/// How many troops there are and how strong they are together.
class TroopsInfoParametersContext : public SimpleContext {
    VANTREL_OBJECT(TroopsInfoParametersContext)
public:
    LongProperty TroopsAmount;
    StringProperty AttackString, DefenseString, IntelligenceString;
    /// How much of the bunker's room is taken; "" without a limit, and for troops elsewhere.
    StringProperty TotalPower;

    struct State {
        Dictionary<int32_t, int64_t> Troops;
        TroopsFilterCategories TroopsPlaceType{};
        TroopsOwnerType OwnerType{};
        TroopsPower Power = {};
        TroopsPowerInfo Own = {};  // comes on top
    };
    /// `known` takes the place of what can be computed.
    void Set(const UserReadGuard& user, const State& state, std::optional<CooperativeAttacksHelper::Power> known = {});
    /// Of several owners. Only what makes the player's own troops stronger is known.
    void Set(const UserReadGuard& user, const List<Ref<Unit>>& units, TroopsFilterCategories place);
    void ResetParams();
};

/// How many generals there are of each element.
class GeneralsElementsContext : public SimpleContext {
    VANTREL_OBJECT(GeneralsElementsContext)
    BoolProperty IsAny;
    IntProperty Rocks, Papers, Scissors;

    void Set(const GeneralsElementsPresence& presence);
};

/// The player's share of several marches.
class TroopsCommonInformationContext : public SimpleContext {
    VANTREL_OBJECT(TroopsCommonInformationContext)
    StringProperty Count, Attack, Defence, Intelligence;

    void Set(const UserReadGuard& user, const List<Ref<Unit>>& units);
};

}
