/*
 * Registers the members of three quest definition types under short string keys, and implements
 * the copying of a tournament's player group. Quest refers to the other two types: it holds gift
 * box pictures and a list of player groups. The registrations cover the data members that the
 * header declares for these types, so a new member needs an entry here to be registered too.
 */
#include "model/quests/Quest.h"

#include "base/Register.h"
#include "model/config/StaticDailyQuestData.h"
#include "model/player/UserPrize.h"
#include "model/quests/BonusScale.h"
#include "model/quests/QuestDepositDiscount.h"
#include "model/quests/SelectableBonusSlot.h"
#include "model/quests/TournamentStatistics.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

// A key belongs to its own type, so types can reuse it: "p" is PictureUrl here and in Quest, while
// "n" is MinLeagueSize in TournamentUserGroup and Name in Quest. Within one type the keys differ,
// sometimes only in the order of letters, as with "apc" and "acp" in Quest.
VANTREL_TYPE(QuestGiftBoxData, Object,
    FIELD(PictureUrl, "p"),
    FIELD(Width, "w"),
    FIELD(Height, "h"),
    FIELD(Animation, "a"))

VANTREL_TYPE(TournamentUserGroup, Object,
    FIELD(Bonuses, "b"),
    FIELD(LeaguesCount, "c"),
    FIELD(MinLeagueSize, "n"),
    FIELD(MaxLeagueSize, "x"))

VANTREL_TYPE(Quest, Object,
    FIELD(Id, "l"),
    FIELD(PrototypeId, "i"),
    FIELD(CategoryId, "c"),
    FIELD(Weight, "a"),
    FIELD(HideOnClient, "hc"),
    FIELD(IconUrl, "u"),
    FIELD(PictureUrl, "p"),
    FIELD(IconUrlMobile, "ium"),
    FIELD(NewWindowUrl, "h"),
    FIELD(Name, "n"),
    FIELD(Text, "t"),
    FIELD(TextSteps, "s"),
    FIELD(IntroText, "r"),
    FIELD(IntroVoiceUrl, "v"),
    FIELD(OutroText, "o"),
    FIELD(OutroVoiceUrl, "w"),
    FIELD(OutroText2, "g"),
    FIELD(OutroVoiceUrl2, "e"),
    FIELD(Bonuses, "b"),
    FIELD(SelectableBonuses, "sb"),
    FIELD(TournamentPointsToBonusFactor, "bcp"),
    FIELD(TournamentAlliancePointsToBonusFactor, "apc"),
    FIELD(TournamentAlliancePointsToBonusFactorOld, "acp"),
    FIELD(TournamentUserPointsBonuses, "ubs"),
    FIELD(TournamentUserRatingToBonuses, "lrb"),
    FIELD(TournamentGroupRatingBonuses, "grb"),
    FIELD(TournamentSuperleagueBonuses, "slb"),
    FIELD(TournamentAlliancePointsBonuses, "abs"),
    FIELD(TournamentAllianceRatingBonuses, "arb"),
    FIELD(TournamentAllianceSummaryRatingBonuses, "srv"),
    FIELD(TournamentForAlliances, "at"),
    FIELD(UserRequiredPoints, "up"),
    FIELD(IsRatingOnlyTournament, "rot"),
    FIELD(StatisticsWeights, "sw"),
    FIELD(TournamentAlliancesPerLeague, "al"),
    FIELD(TournamentColorIndex, "ti"),
    FIELD(TournamentComplexity, "tc"),
    FIELD(TournamentLength, "tl"),
    FIELD(DepositDiscounts, "d"),
    FIELD(BonusPercents, "bp"),
    FIELD(TotalItemsWorth, "iw"),
    FIELD(TotalPackageWorth, "pw"),
    FIELD(TitaniteBoxPicture, "pt"),
    FIELD(UraniumBoxPicture, "pu"),
    FIELD(MoneyBoxPicture, "pm"),
    FIELD(BoxesBonusPicture, "pb"),
    FIELD(ProgressBarPicture, "pp"),
    FIELD(GlobalMissionBonusName, "gn"),
    FIELD(GlobalMissionBonusDescription, "gd"),
    FIELD(GlobalMissionBonusIconUrl, "gu"),
    FIELD(DailyQuestTypeId, "dt"),
    FIELD(DailyQuestKind, "dk"),
    FIELD(DailyQuestRareness, "dr"))

Ref<TournamentUserGroup> TournamentUserGroup::Clone() const {
    // The copy constructor copies the numbers, but for `Bonuses` it copies only the reference. At
    // this point both groups still share one scale.
    auto clone = New<TournamentUserGroup>(*this);
    // Replaces the shared scale with a separate one. A group without prizes has null here, and its
    // copy keeps the null.
    if (Bonuses) clone->Bonuses = Bonuses->Clone();
    return clone;
}

}
