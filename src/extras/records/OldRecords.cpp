#include "extras/records/OldRecords.h"

#include <cstdint>
#include <utility>

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(ActiveGem, Object,
    FIELD(GemTypeId, "t"),
    FIELD(Level, "l"))

VANTREL_TYPE(StaticStoryLocationsData, Object)

Ref<const RaidLocationStoryTypeStep> StaticStoryLocationsData::GetStoryStep(int32_t storyId, int32_t stepId) const {
    const auto story =
        RaidLocationStoryTypes.SingleOrDefault([storyId](const auto& type) { return type->StoryId == storyId; });
    return story ? story->Steps.SingleOrDefault([stepId](const auto& step) { return step->StepId == stepId; })
                 : nullptr;
}

/// Each cell of a technology tree shows parts of the lines that connect the technologies. Converts the flags for these
/// parts from their older form to the current one. The older form has no directions, so `Left` becomes both `LeftIn`
/// and `LeftOut`.
Part PartUtils::OldToNew(PartOld partOld) noexcept {
    constexpr std::pair<PartOld, Part> Pieces[] = {
        {PartOld::Left, Part::Left},
        {PartOld::Top, Part::Top},
        {PartOld::Right, Part::Right},
        {PartOld::Bottom, Part::Bottom},
        {PartOld::Square, Part::Square},
        {PartOld::ShortSimple, Part::ShortSimple},
        {PartOld::ShortExtended, Part::ShortExtended},
        {PartOld::Long, Part::Long},
        {PartOld::IsLongExtended, Part::IsLongExtended},
    };
    Part part{};
    for (const auto& [oldPart, newPart] : Pieces)
        if (HasFlag(partOld, oldPart)) part |= newPart;
    return part;
}

VANTREL_TYPE(RetentionPackage, Object,
    FIELD(PrizeByDay, "d"),
    FIELD(InterfaceSettingsJson, "s"))

VANTREL_TYPE(PricePack, Object,
    FIELD(Id, "i"),
    FIELD(Price, "p"),
    FIELD(OldPrice, "op"),
    FIELD(GoldMoney, "g"),
    FIELD(GoldBonus, "b"),
    FIELD(Currency, "d"),
    FIELD(DepositTypeVal, "dt"))

VANTREL_TYPE(PriceModel, Object,
    FIELD(Id, "id"),
    FIELD(DiscountPercent, "dpt"),
    FIELD(IsDefault, "def"),
    FIELD(RefPriceId, "rid"),
    FIELD(IsDiscountWithoutId, "wid"),
    FIELD(GroupName, "gn"),
    FIELD(PricePacks, "packs"))

VANTREL_TYPE(RequiredPoints, Object,
    FIELD(StatsType, "t"),
    FIELD(AllianceTournament, "a"),
    FIELD(Points, "p"))

VANTREL_TYPE(TournamentSettings, Object, FIELD(RequiredPoints, "p"))

Ref<TournamentSettings> TournamentSettings::Create(const SignInParameters& parameters) {
    return parameters.GetRequiredJsonOrNew<TournamentSettings>("tournaments:");
}

}
