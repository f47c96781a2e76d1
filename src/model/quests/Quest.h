#pragma once

#include <cstdint>
#include <optional>

#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"
#include "model/quests/Scale.h"

namespace vantrel {

class AllianceFactorScale;
class BonusScale;
class LocalizedText;
class QuestDepositDiscount;
class RoundVictoryPointsScale;
class SelectableBonusSlot;
class TournamentStatisticsItem;
class UserPrize;
enum class DailyQuestKind : int32_t;
enum class DailyQuestRareness : int32_t;

VANTREL_ENUM(QuestCategoryId, int32_t, None = 0, Wizard = 5, WizardProgress = 6, Construction = 10, Gift = 30,
             GiftBoxes = 31, GiftDiscount = 32, Raid = 40, GlobalMission = 50, OpenTreasure = 56, FirstDeposit = 60,
             OneTimeDiscount = 61, Mines = 70, Features = 80, Treasure = 90, RaidStory = 100, Farming = 110,
             Achievement = 120, PvP = 130, Daily = 140, Tutorial = 150, Vantrel = 160, Research = 170,
             BlackMarket = 180, VipSupport = 190, Tournament = 200, Robbery = 210, GlobalEventGift = 230,
             DirectDeposit = 240, DynamicMine = 250, DragonWizard = 310, DragonAbilityResearch = 320, Periodic = 330,
             GeneralsWizard = 350, FutureWizard = 360, FutureConstruction = 370, FutureBuildings = 380,
             FutureSpecialAbilities = 390, GuaranteedRewardGlobalEvent = 410)

VANTREL_FLAGS(QuestPlatformId, int32_t, None = 0, Web = 1, IOS = 2, Android = 4, Mobile = 6, All = 7)

VANTREL_ENUM(TournamentComplexity, int32_t, None = 0, Low = 1, Mid = 2, High = 3)

VANTREL_ENUM(TournamentLength, int32_t, Short = 0, Long = 10)

class QuestGiftBoxData : public Object {
    VANTREL_OBJECT(QuestGiftBoxData)
    String PictureUrl;
    double Width = 0;
    double Height = 0;
    bool Animation = false;
};

/// A group of players in a tournament, with the prizes of this group. `Bonuses` maps a player's place in the rating to
/// the prizes.
class TournamentUserGroup : public Object {
    VANTREL_OBJECT(TournamentUserGroup)
    Ref<const BonusScale> Bonuses;
    std::optional<int32_t> LeaguesCount;
    int32_t MinLeagueSize = 0;
    int32_t MaxLeagueSize = 0;

    /// Returns a copy. The copy has its own `Bonuses`, so changes there don't affect the original.
    Ref<TournamentUserGroup> Clone() const;
};

/// The definition of a quest, which is the same for all players. The player's progress is in `QuestState`.
class Quest : public Object {
    VANTREL_OBJECT(Quest)
    int32_t Id = 0;
    int32_t PrototypeId = 0;  // id of the quest's kind; several quests can have the same one
    QuestCategoryId CategoryId{};
    int32_t Weight = 0;  // determines the order in lists
    std::optional<QuestPlatformId> HideOnClient;
    String IconUrl;
    String PictureUrl;
    String IconUrlMobile;
    String NewWindowUrl;
    Ref<const LocalizedText> Name;
    Ref<const LocalizedText> Text;
    List<Ref<const LocalizedText>> TextSteps;
    Ref<const LocalizedText> IntroText;
    Ref<const LocalizedText> IntroVoiceUrl;
    Ref<const LocalizedText> OutroText;
    Ref<const LocalizedText> OutroVoiceUrl;
    Ref<const LocalizedText> OutroText2;
    Ref<const LocalizedText> OutroVoiceUrl2;
    Ref<const UserPrize> Bonuses;
    List<Ref<const SelectableBonusSlot>> SelectableBonuses;
    Ref<const PointsScale> TournamentPointsToBonusFactor;
    /// In some tournaments, the prizes are multiplied by a factor that depends on the alliance's points. Each
    /// scale maps points to factors, for alliances of a certain size.
    List<Ref<const AllianceFactorScale>> TournamentAlliancePointsToBonusFactor;
    Ref<const PointsScale> TournamentAlliancePointsToBonusFactorOld;
    // The prizes of a tournament. Most lists have one entry for each league. `TournamentGroupRatingBonuses` has one
    // entry for each group of players.
    List<Ref<const BonusScale>> TournamentUserPointsBonuses;
    List<Ref<const BonusScale>> TournamentUserRatingToBonuses;
    List<Ref<const TournamentUserGroup>> TournamentGroupRatingBonuses;
    Ref<const BonusScale> TournamentSuperleagueBonuses;
    List<Ref<const BonusScale>> TournamentAlliancePointsBonuses;
    List<Ref<const BonusScale>> TournamentAllianceRatingBonuses;
    List<Ref<const RoundVictoryPointsScale>> TournamentAllianceSummaryRatingBonuses;
    bool TournamentForAlliances = false;
    int32_t UserRequiredPoints = 0;
    bool IsRatingOnlyTournament = false;
    List<Ref<const TournamentStatisticsItem>> StatisticsWeights;
    List<int32_t> TournamentAlliancesPerLeague;
    int32_t TournamentColorIndex = 0;
    vantrel::TournamentComplexity TournamentComplexity{};
    vantrel::TournamentLength TournamentLength{};
    List<Ref<const QuestDepositDiscount>> DepositDiscounts;
    double BonusPercents = 0;
    double TotalItemsWorth = 0;
    double TotalPackageWorth = 0;
    Ref<const QuestGiftBoxData> TitaniteBoxPicture;
    Ref<const QuestGiftBoxData> UraniumBoxPicture;
    Ref<const QuestGiftBoxData> MoneyBoxPicture;
    String BoxesBonusPicture;
    String ProgressBarPicture;
    Ref<const LocalizedText> GlobalMissionBonusName;
    Ref<const LocalizedText> GlobalMissionBonusDescription;
    String GlobalMissionBonusIconUrl;
    std::optional<int32_t> DailyQuestTypeId;
    std::optional<vantrel::DailyQuestKind> DailyQuestKind;
    std::optional<vantrel::DailyQuestRareness> DailyQuestRareness;
};

}
