#pragma once

#include "base/Enum.h"

namespace vantrel {

/// Events that are used to measure the success of advertisements.
VANTREL_ENUM(EAdvertisingEvent, int32_t,
    BecomeDepositor = 0,
    CompleteTutorial = 1,
    ConversationShow = 2,
    DayOneRetention = 3,
    DaySevenRetention = 4,
    Deposit = 5,
    FacebookGroupShow = 6,
    FacebookLogin = 7,
    FaqShow = 8,
    FirstLoginFromAccount = 9,
    FirstLoginFromDevice = 10,
    FiveMinutsInGame = 11,
    ForumShow = 12,
    InstagramShow = 13,
    JoinOrCreateAlliance = 14,
    LoginScreen = 15,
    ProcessPaymentsShow = 16,
    ReachesFifthLevel = 17,
    ReachesTenthLevel = 18,
    TwitterShow = 19,
    WelcomeScreen = 20,
    TwoSessionsOnInstallDate = 21,
    LevelUp = 22,
    Email = 23)

/// The kinds of things that the player can buy for gold.
VANTREL_ENUM(FirebaseItemCategory, int32_t,
    EffectItem = 0, AllianceExtension = 1, BoostCity = 2, BoostTechnology = 3, BuildingUpgrade = 4,
    AllianceResourcePack = 5, BlackMarketItem = 6, BuyBoost = 7, CaravanCapacity = 8, ConstructionWorker = 9,
    BuyTech = 10, BuyExperience = 11, BuyExtraFavoriteUsers = 12, BuyInventoryStorageSlots = 13,
    BuyResurrectionType = 14, BuyCitySkin = 15, BuySlotExtension = 16, BuySectorExtension = 17, BuyDefenceTech = 18,
    BuyFreeResurrection = 19, BuyTowerMassacreResurrection = 20, BuyTowerUnitSlot = 21, BuyTroops = 22,
    BuyWisdomSkill = 23, FortificationResources = 24, ContributeResources = 25, CreateAlliance = 26,
    DiscardPoints = 27, DragonHits = 28, RenameDragon = 29, DragonAbility = 30, ExternalBuildingUpg = 31,
    ConstructExterBuild = 32, LoyalityProgramPrize = 33, OccupationResource = 34, TroopsHealing = 35, RenameCity = 36,
    SetAvatar = 37, SectorName = 38, StartHealing = 39, UnitReturnInstantly = 40, UpgradeDefensBuild = 41,
    UpgradeGems = 42, UpgradeRobot = 43, BuySkillPoints = 44, ChangeCharacter = 45)

}
