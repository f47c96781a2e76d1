#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"
#include "model/config/TreeElement.h"
#include "model/map/RaidLocationType.h"
#include "model/market/UnitedPrize.h"
#include "model/quests/TournamentStatsType.h"
#include "services/settings/SignInParameters.h"

/// \file
/// Records that servers and this game don't exchange now.

namespace vantrel {

/// The type and the level of a gem that is in a slot.
class ActiveGem : public Object {
    VANTREL_OBJECT(ActiveGem)
    int32_t GemTypeId = 0;
    int32_t Level = 0;
};

class StaticStoryLocationsData : public Object {
    VANTREL_OBJECT(StaticStoryLocationsData)
    List<Ref<const RaidLocationStoryType>> RaidLocationStoryTypes;

    Ref<const RaidLocationStoryTypeStep> GetStoryStep(int32_t storyId, int32_t stepId) const;
};

class PartUtils {
public:
    /// Returns true if `elements` contains all flags of `part`. For example, `Left` consists of `LeftIn` and `LeftOut`.
    static constexpr bool IsExists(Part elements, Part part) noexcept { return HasFlag(elements, part); }
    static constexpr bool IsExists(PartOld elements, PartOld part) noexcept { return HasFlag(elements, part); }
    static Part OldToNew(PartOld partOld) noexcept;
};

class RetentionPackage : public Object {
    VANTREL_OBJECT(RetentionPackage)
    List<Ref<UnitedPrize>> PrizeByDay;
    String InterfaceSettingsJson;
};

class PricePack : public Object {
    VANTREL_OBJECT(PricePack)
    String Id;
    double Price = 0;
    std::optional<double> OldPrice;
    int32_t GoldMoney = 0;
    int32_t GoldBonus = 0;
    String Currency;
    int32_t DepositTypeVal = 0;
};

/// The packs that a promotion offer sells, with their prices.
class PriceModel : public Object {
    VANTREL_OBJECT(PriceModel)
    int32_t Id = 0;
    int16_t DiscountPercent = 0;
    bool IsDefault = false;
    std::optional<int32_t> RefPriceId;
    std::optional<bool> IsDiscountWithoutId;
    String GroupName;
    List<Ref<PricePack>> PricePacks;
};

/// The points that a player needs to take part in a tournament.
class RequiredPoints : public Object {
    VANTREL_OBJECT(RequiredPoints)
    TournamentStatsType StatsType{};
    bool AllianceTournament = false;
    int32_t Points = 0;
};

/// Settings for tournaments.
class TournamentSettings : public Object {
    VANTREL_OBJECT(TournamentSettings)
    List<Ref<vantrel::RequiredPoints>> RequiredPoints;

    static Ref<TournamentSettings> Create(const SignInParameters& parameters);
};

}
