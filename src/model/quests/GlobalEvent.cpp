/*
 * Builds the type tables for the data classes of a global event: each table names the class, its
 * base `Object`, and its fields, each paired with a short string key. There is no other logic
 * here, so the header and these tables must be changed together. Nested data needs no special
 * entry: a `GlobalEvent` lists its filters and payloads like plain fields, and the class of each
 * has its own table. The headers included above the tables supply types that `GlobalEvent.h` only
 * declares in advance, such as `Quest` and `UserPrize`.
 */
#include "model/quests/GlobalEvent.h"

#include "base/Register.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/ItemActivationResult.h"
#include "model/player/UserPrize.h"
#include "model/quests/Quest.h"
#include "model/quests/TournamentRoundData.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

// A key is unique only within its own table, so read it together with the class name. For example,
// `up` is `UpcomingEventPictureUrl` in `GlobalEventQuestData`, but `UpcomingEventPictureUrlSocial`
// in `GlobalEventStaticDiscountData`. In that discount table the phone field has the social key
// plus `m`: `upm` beside `up`. Swapping two such keys would still compile.
VANTREL_TYPE(EventUserFilter, Object,
    FIELD(AdminsOnly, "a"),
    FIELD(RequiredUserLevel, "l"),
    FIELD(RequiredObjects, "o"),
    FIELD(RequiredDeposits, "p"))

VANTREL_TYPE(EventDateFilter, Object,
    FIELD(DateFrom, "s"),
    FIELD(DateTo, "f"),
    FIELD(DateCreated, "c"),
    FIELD(DateStarted, "b"),
    FIELD(DateShowFrom, "t"),
    FIELD(DurationHours, "d"))

VANTREL_TYPE(EventAllianceFilter, Object,
    FIELD(MinAllianceCityLevel, "l"),
    FIELD(MinAllianceCityDaysExists, "d"))

VANTREL_TYPE(GlobalEventQuestData, Object,
    FIELD(Quest, "q"),
    FIELD(UpcomingEventName, "un"),
    FIELD(UpcomingEventText, "ut"),
    FIELD(UpcomingEventPictureUrl, "up"))

VANTREL_TYPE(GlobalEventStaticDiscountData, Object,
    FIELD(TypeIds, "t"),
    FIELD(DiscountValue, "v"),
    FIELD(IconUrl, "icm"),
    FIELD(IconUrlSocial, "ic"),
    FIELD(ActiveEventText, "anm"),
    FIELD(ActiveEventTextSocial, "an"),
    FIELD(ActiveEventPictureUrl, "apm"),
    FIELD(ActiveEventPictureUrlSocial, "ap"),
    FIELD(UpcomingEventPictureUrl, "upm"),
    FIELD(UpcomingEventPictureUrlSocial, "up"),
    FIELD(UpcomingEventText, "unm"),
    FIELD(UpcomingEventTextSocial, "un"))

VANTREL_TYPE(GuaranteedItemActivationResult, Object,
    FIELD(ItemToActivate, "i"),
    FIELD(ActivationsToGetGuaranteedDrop, "c"),
    FIELD(ForcedActivationResult, "r"),
    FIELD(GuaranteedDropProbabilityByActivationInRow, "p"))

VANTREL_TYPE(GlobalEventGeneralsData, Object,
    FIELD(GuaranteedResult, "s"),
    FIELD(TemplateId, "t"))

VANTREL_TYPE(GlobalEventMultiQuestData, Object,
    FIELD(Quests, "q"),
    FIELD(RoundDates, "d"),
    FIELD(RoundCooloffs, "f"),
    FIELD(CompletedRoundPrizesByLeagues, "r"))

VANTREL_TYPE(CompetitorAllianceData, Object,
    FIELD(CompetitorGroup, "g"),
    FIELD(CompetitorAllianceId, "a"),
    FIELD(CompetitorVictoryPoints, "vp"))

VANTREL_TYPE(TournamentTeaserData, Object,
    FIELD(AllianceLeague, "al"),
    FIELD(VictoryPoints, "vp"),
    FIELD(PlayOffLeague, "pl"),
    FIELD(CompetitorData, "cd"))

VANTREL_TYPE(AdditionalRewardData, Object,
    FIELD(RoundPrize, "p"))

VANTREL_TYPE(GlobalEventTeaserData, Object,
    FIELD(Tournament, "t"),
    FIELD(Round, "rd"),
    FIELD(RewardData, "r"))

VANTREL_TYPE(GlobalEvent, Object,
    FIELD(Id, "i"),
    FIELD(StateId, "s"),
    FIELD(Revision, "r"),
    FIELD(CategoryId, "c"),
    FIELD(UserFilter, "u"),
    FIELD(DateFilter, "d"),
    FIELD(AllianceFilter, "a"),
    FIELD(GlobalEventQuestData, "q"),
    FIELD(BasedOnGlobalEventId, "pe"),
    FIELD(GlobalEventStaticDiscountData, "n"),
    FIELD(GlobalEventMultiQuestData, "mq"),
    FIELD(GlobalEventGeneralsData, "ge"),
    FIELD(TeaserData, "td"))

}
