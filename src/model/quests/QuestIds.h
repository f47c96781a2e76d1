/*
 * Names the prototype ids that quest code compares with `QuestState::PrototypeId`, for example to
 * filter quests or to sort them into lists. The structs only group compile-time constants and hold
 * no state. A changed value still compiles, but makes such a comparison match other quests. Some
 * structs also give the bounds of an id range, and an id from one struct can lie within the range
 * of another.
 */
#pragma once

#include <cstdint>

namespace vantrel {

// Ids of the kinds of quests (prototypes) that the code needs.

/// Quests that teach a new player the game, one feature after the other. -1 stands for quests that don't exist any
/// more.
struct FluentQuestId {
    // Only a lower bound. Ids of other structs, such as 220000 or 350000, are above it too, while
    // the dragon quests from 6001 to 6005 are below it.
    static constexpr int32_t MinPrototypeId = 200000;
    // Nine constants share the value -1, so a comparison can't tell them apart, and two of them
    // can't be case labels in the same switch.
    static constexpr int32_t ResourceClickers = -1;
    static constexpr int32_t FinishAllTutorial = -1;
    static constexpr int32_t ReinforcementFromZazuza = -1;
    static constexpr int32_t ZazuzaReinforcements = -1;
    static constexpr int32_t TakeIntelligence = -1;
    static constexpr int32_t OpenDailyPrototype = -1;
    static constexpr int32_t OpenTowersMapId = -1;
    static constexpr int32_t BuyDrawing = -1;
    static constexpr int32_t BuildLogisticCenter = -1;
    static constexpr int32_t BuildFarm = 200101;
    static constexpr int32_t BuildMine = 200102;
    static constexpr int32_t BuildHouse = 200103;
    static constexpr int32_t ChooseRace = 200105;
    static constexpr int32_t LastTutorialQuest = 200110;
    static constexpr int32_t BuyImmortals = 200163;
    static constexpr int32_t Fortification1 = 200164;
    static constexpr int32_t UpgradeKeepLevelTwo = 200176;
    static constexpr int32_t ChangeName = 200194;
    static constexpr int32_t CreateOrvandiId = 215000;
    // Left out of the recommendations like `CreateOrvandiId`, and also skipped by
    // `MobileQuestFilter`.
    static constexpr int32_t CreateFacebookId = 215001;
    static constexpr int32_t JoinAlliance = 215002;
    // Belongs to the varia quests, but unlike the two account quests above, it can still be
    // recommended.
    static constexpr int32_t SendResourcesToAllianceMate = 215003;
    static constexpr int32_t DismantleArtifact = 215004;
    static constexpr int32_t UpgradeArtifact = 215005;
    static constexpr int32_t LearnDefenceDepotTechnology = 215150;
    // This id and the next one lie within the range of `FutureCityQuestId`, so a check of that
    // range includes them.
    static constexpr int32_t DestroyMissionFutureInfestation = 390007;
    static constexpr int32_t OpenReportWithSpecialAbilities = 390008;
    // Each pair with and without the suffix 2 has the same id, so a check for one also matches the
    // other.
    static constexpr int32_t DragonBuilding = 6001;
    static constexpr int32_t DragonBuilding2 = 6001;
    static constexpr int32_t BeatDragonMonster = 6002;
    static constexpr int32_t BeatDragonMonster2 = 6002;
    static constexpr int32_t ImproveDragonAbility = 6003;
    static constexpr int32_t ImproveDragonAbility2 = 6003;
    static constexpr int32_t ActivateDragon = 6004;
    static constexpr int32_t SetDragonName = 6005;
    /// Not a real quest. The server adds this id to the player's completed quests when it unlocks the daily quests.
    static constexpr int32_t DailyQuestsOpener = -200001;
};

// The ids run from 350000 to 350011 without a gap. `GetGeneralsStates()` doesn't use them, but
// selects by category.
struct GeneralsQuestId {
    static constexpr int32_t BuildGeneralsBuildingPrototypeId = 350000;
    static constexpr int32_t AttackGeneralsMonsterPrototypeId = 350001;
    static constexpr int32_t ApplyGeneralsDropScrollPrototypeId = 350002;
    static constexpr int32_t ApplyGeneralsXPBoostScrollPrototypeId = 350003;
    static constexpr int32_t LevelUpGeneralPrototypeId = 350004;
    static constexpr int32_t RiseInRankGeneralPrototypeId = 350005;
    static constexpr int32_t ImproveGeneralSkillPrototypeId = 350006;
    static constexpr int32_t LevelUpGeneral20LevelPrototypeId = 350007;
    static constexpr int32_t RiseInRankGeneral3RankPrototypeId = 350008;
    static constexpr int32_t AwakenGeneralPrototypeId = 350009;
    static constexpr int32_t ActivateGeneralPrototypeId = 350010;
    static constexpr int32_t FeedGeneralPrototypeId = 350011;
};

struct RobberyQuestId {
    static constexpr int32_t RobSpecificLevelOfPlayer = 160000;
    static constexpr int32_t DoNRobberies = 160001;
    static constexpr int32_t RobSpecificAmountOfResources = 160002;
    static constexpr int32_t RobSpecificAmountOfResourcesNTimes = 160003;
    static constexpr int32_t OccupyAndGetResources = 160004;
    static constexpr int32_t RaidLocationLevel = 160005;
    static constexpr int32_t FreeOccupiedSector = 160006;
    static constexpr int32_t KillTroopsInEnemySector = 160007;
    static constexpr int32_t RaidLocationTimes = 160008;
};

// Both quests are listed with the varia quests, yet they aren't excluded from the recommendations.
struct BlackMarketQuestId {
    static constexpr int32_t OpenChestQuestPrototypeId = 220000;
    static constexpr int32_t GemCraftQuestPrototypeId = 220001;
};

// These ids come from several separate number ranges, so they have to be compared one by one.
struct FeatureQuestId {
    static constexpr int32_t BuyGunPromo = 70760;
    static constexpr int32_t BuyImmortalsPromo = 70631;
    static constexpr int32_t BindAccount = 70759;
    static constexpr int32_t ViralityAchievement = 70756;
    static constexpr int32_t FbInviteFriendPrototypeId = 70502;
    // This quest and the next three are never recommended. `GetVariaQuests()` lists them instead,
    // and `GetTemporaryQuests()` leaves them out even if they have a deadline.
    static constexpr int32_t CreateAllianceCityPrototypeId = 70712;
    static constexpr int32_t OpenAllianceCityPrototypeId = 70713;
    static constexpr int32_t SendReinforcementToAllianceCityPrototypeId = 70714;
    static constexpr int32_t UpgradeAllianceCityPrototypeId = 70715;
    static constexpr int32_t AllianceActivityJoinInAlliancePrototypeId = 70716;
    static constexpr int32_t EnterMobileVersionPrototypeId = 80393;
    static constexpr int32_t EnterWebVersionPrototypeId = 80394;
    // Counts as a dynamic gift although it is outside the range 190000 to 199999, so
    // `IsDynamicGift()` checks it separately.
    static constexpr int32_t PromotionGiftPrototypeId = 80396;
    static constexpr int32_t SelectWisdomSkillPrototypeId = 80398;
    static constexpr int32_t WatchExternalBuildingsIntroVideoPrototypeId = 330001;
    static constexpr int32_t UpgradeInfantryPrototypeId = 215404;
    static constexpr int32_t UpgradeArmouredPrototypeId = 215405;
    static constexpr int32_t UpgradeArtilleryPrototypeId = 215406;
    static constexpr int32_t UpgradeAerospacePrototypeId = 215407;
    static constexpr int32_t DistributePointsPrototypeId = 215408;
};

// `JoinVipSupport` equals the lower bound, so a range check must include the bounds. No constant
// here has the id 270010.
struct VipSupportQuestPrototypeId {
    static constexpr int32_t MinPrototypeId = 270000;
    static constexpr int32_t MaxPrototypeId = 279999;
    static constexpr int32_t JoinVipSupport = 270000;
    static constexpr int32_t Birthday = 270001;
    static constexpr int32_t Anniversary = 270002;
    static constexpr int32_t Inactivity7Rewards = 270003;
    static constexpr int32_t Inactivity14Rewards = 270004;
    static constexpr int32_t Inactivity30Rewards = 270005;
    static constexpr int32_t Inactivity60Rewards = 270006;
    static constexpr int32_t Inactivity90Rewards = 270007;
    static constexpr int32_t SecondAnniversary = 270008;
    static constexpr int32_t ThirdAnniversary = 270009;
    static constexpr int32_t VipOfferPrototypeId = 270011;
};

// Both bounds end in `Const`, unlike those of the other structs.
struct FutureCityQuestId {
    static constexpr int32_t MinPrototypeIdConst = 390000;
    static constexpr int32_t MaxPrototypeIdConst = 399999;
};

}
