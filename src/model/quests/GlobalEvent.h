/*
 * Holds the data that describes an event: who it is for, when it runs, and what it offers.
 * `GlobalEvent` is the root; it points to filters, to payloads for quests, discounts, generals and
 * tournaments with rounds, and to teaser data. The objects are plain data with public fields and
 * are linked through `Ref<const ...>`, so code that reaches a part through its parent can read it
 * but not change it. The same small classes serve at several levels: a date filter or quest
 * payload can belong to the whole event or to one round.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class ItemActivationResult;
class LocalizedText;
class Quest;
class RequiredObject;
class TournamentRoundData;
class UserPrize;
// The underlying type is stated so that `GuaranteedItemActivationResult` can hold this enum by
// value without its list of values.
enum class BlackMarketItemId : int32_t;

// `Creating` is 0, so a `GlobalEvent` that has just been constructed is not `Active`.
VANTREL_ENUM(GlobalEventStateId, int32_t, Creating = 0, Active = 1)

VANTREL_ENUM(GlobalEventCategoryId, int32_t, Quest = 0, StaticDiscount = 1, Bluelight = 2, ServerBoost = 3,
             PromotionOffer = 4, MultiQuests = 5, GeneralsEvent = 6)

VANTREL_ENUM(GuaranteedRewardTemplateId, int32_t, GeneralDropScroll_2_TO_4_Rarity_Template = 1,
             GeneralDropScroll_4_TO_5_Rarity_Template = 2)

class EventUserFilter : public Object {
    VANTREL_OBJECT(EventUserFilter)
    bool AdminsOnly = false;
    int32_t RequiredUserLevel = 0;
    List<Ref<const RequiredObject>> RequiredObjects;
    int64_t RequiredDeposits = 0;
};

// Used for the event as a whole, and also for the rounds and the cooloffs in
// `GlobalEventMultiQuestData`. The dates are optional, so test each one before reading it.
class EventDateFilter : public Object {
    VANTREL_OBJECT(EventDateFilter)
    std::optional<DateTime> DateFrom;
    std::optional<DateTime> DateTo;
    std::optional<DateTime> DateCreated;
    std::optional<DateTime> DateStarted;
    std::optional<DateTime> DateShowFrom;
    double DurationHours = 0;
};

// An absent limit differs from a limit of 0 here, while the numeric limits in `EventUserFilter`
// simply start at 0.
class EventAllianceFilter : public Object {
    VANTREL_OBJECT(EventAllianceFilter)
    std::optional<int32_t> MinAllianceCityLevel;
    std::optional<int32_t> MinAllianceCityDaysExists;
};

class GlobalEventQuestData : public Object {
    // The field `Quest` has the same name as its class, so its type must be written as
    // `vantrel::Quest`.
    VANTREL_OBJECT(GlobalEventQuestData)
    Ref<const vantrel::Quest> Quest;
    Ref<const LocalizedText> UpcomingEventName;
    Ref<const LocalizedText> UpcomingEventText;
    String UpcomingEventPictureUrl;
};

/// A discount for all players. The fields with `Social` in their name are for the version of the game on social
/// networks. The others are for phones.
class GlobalEventStaticDiscountData : public Object {
    VANTREL_OBJECT(GlobalEventStaticDiscountData)
    List<int32_t> TypeIds;
    double DiscountValue = 0;
    String IconUrl;
    String IconUrlSocial;
    Ref<const LocalizedText> ActiveEventText;
    Ref<const LocalizedText> ActiveEventTextSocial;
    String ActiveEventPictureUrl;
    String ActiveEventPictureUrlSocial;
    String UpcomingEventPictureUrl;
    String UpcomingEventPictureUrlSocial;
    Ref<const LocalizedText> UpcomingEventText;
    Ref<const LocalizedText> UpcomingEventTextSocial;
};

class GuaranteedItemActivationResult : public Object {
    VANTREL_OBJECT(GuaranteedItemActivationResult)
    BlackMarketItemId ItemToActivate{};
    int32_t ActivationsToGetGuaranteedDrop = 0;
    Ref<const ItemActivationResult> ForcedActivationResult;
    Dictionary<int32_t, double> GuaranteedDropProbabilityByActivationInRow;
};

class GlobalEventGeneralsData : public Object {
    VANTREL_OBJECT(GlobalEventGeneralsData)
    Ref<const GuaranteedItemActivationResult> GuaranteedResult;
    // Optional because the templates start at 1: a zero-initialized value would match no template.
    std::optional<GuaranteedRewardTemplateId> TemplateId;
};

/// A tournament with several rounds.
class GlobalEventMultiQuestData : public Object {
    // `GetQuestForRound` subtracts 1 to get the list index, so round 3 reads `Quests[2]`. It
    // doesn't check the range itself: pass a round from 1 to the number of quests. It returns a
    // reference to the list's own element, so copy the `Ref` if you need it for longer than the
    // list.
    VANTREL_OBJECT(GlobalEventMultiQuestData)
    List<Ref<const GlobalEventQuestData>> Quests;
    List<Ref<const EventDateFilter>> RoundDates;
    List<Ref<const EventDateFilter>> RoundCooloffs;
    List<List<Ref<const UserPrize>>> CompletedRoundPrizesByLeagues;

    /// Returns the quest of a round. `round` starts at 1.
    const Ref<const GlobalEventQuestData>& GetQuestForRound(int32_t round) const { return Quests[round - 1]; }
};

class CompetitorAllianceData : public Object {
    VANTREL_OBJECT(CompetitorAllianceData)
    int32_t CompetitorGroup = 0;
    // Without a value, no competitor alliance is given, which differs from an ID of 0.
    std::optional<int64_t> CompetitorAllianceId;
    int32_t CompetitorVictoryPoints = 0;
};

class TournamentTeaserData : public Object {
    VANTREL_OBJECT(TournamentTeaserData)
    std::optional<int32_t> AllianceLeague;
    int32_t VictoryPoints = 0;
    bool PlayOffLeague = false;
    Ref<const CompetitorAllianceData> CompetitorData;
};

class AdditionalRewardData : public Object {
    VANTREL_OBJECT(AdditionalRewardData)
    Ref<const UserPrize> RoundPrize;
};

// The three parts are separate references and start as null, so check each one before use.
class GlobalEventTeaserData : public Object {
    VANTREL_OBJECT(GlobalEventTeaserData)
    Ref<const TournamentTeaserData> Tournament;
    Ref<const TournamentRoundData> Round;
    Ref<const AdditionalRewardData> RewardData;
};

/// An event for all players, such as a quest, a discount or a tournament.
class GlobalEvent : public Object {
    VANTREL_OBJECT(GlobalEvent)
    int64_t Id = 0;
    GlobalEventStateId StateId{};
    int64_t Revision = 0;
    // Starts as `Quest`, the category with value 0. The class doesn't tie the category to the
    // payloads below, so check that a payload is present before reading it.
    GlobalEventCategoryId CategoryId{};
    Ref<const EventUserFilter> UserFilter;
    Ref<const EventDateFilter> DateFilter;
    Ref<const EventAllianceFilter> AllianceFilter;
    // The type needs `vantrel::` because the field has the same name. `TeaserData` below has a
    // name of its own and doesn't need it.
    Ref<const vantrel::GlobalEventQuestData> GlobalEventQuestData;
    std::optional<int64_t> BasedOnGlobalEventId;
    Ref<const vantrel::GlobalEventStaticDiscountData> GlobalEventStaticDiscountData;
    Ref<const vantrel::GlobalEventMultiQuestData> GlobalEventMultiQuestData;
    Ref<const vantrel::GlobalEventGeneralsData> GlobalEventGeneralsData;
    Ref<const GlobalEventTeaserData> TeaserData;
};

}
