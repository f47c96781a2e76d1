#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/// Activities that quests can require, and that the server notices without a report from the client.
VANTREL_ENUM(QuestCompletionByServerCode, int32_t, ChangeSectorName = 1, SaveWarCamp = 2, AddClanMember = 5,
             SellDrawingPart = 11, ResurrectUnit = 12, ResurrectFreeUnit = 13, CreateOrAcceptTradingOffer = 15,
             SendTroopsUnit = 20, SendTradingUnitWithResources = 21, SendTradingUnitWithDrawing = 22,
             RetrievedTroopsFromBunker = 23, SentUnitToBunker = 24, CaptureMine = 25, CollectResourcesFromMine = 26,
             CollectResourcesFromLocalStorage = 27, CollectResourcesFromOccupiedSector = 28, SendTroopsToBunker = 29,
             CreateAcademy = 31, CraftGem = 32, CreateAlliance = 33, UseInventoryItem = 35, UpgradeItem = 36,
             UnsealItem = 37, ChangeCharacterName = 38, SelectCharacter = 39, DismantleItem = 40, BeatMonster = 41,
             ActivateDragon = 42, ChangeDragonName = 43, SendTroopsUnitToAllianceCity = 44, UpgradeAllianceCity = 45,
             SelectWisdomSkill = 46)

/// Activities on screens. The client reports them to the server.
VANTREL_ENUM(QuestCompletionByClientCode, int32_t, Skipped = -1, None = 0, OpenAchievements = 5, OpenRatings = 6,
             OpenProfile = 7, OpenMail = 8, OpenAdviser = 9, OpenFullScreen = 10, OpenHelp = 19, OpenBlackMarket = 20,
             OpenRadar = 21, OpenUserDemo = 30, OpenUserBeginner = 31, OpenUserEnemy = 32, OpenSceneObject = 50,
             OpenTreasure = 60, OpenTowersMap = 70, AddKnownUser = 100, LikeFacebook = 110,
             JoinGroupOdnoklassniki = 111, JoinGroupMailRu = 112, JoinGroupVk = 113, CreateGlobalId = 140,
             CreateFacebookId = 141, BindAccountExternalId = 142, JoinForum = 151, SendFbInvitation = 152,
             AppBookmarkAdd = 163, GiftCreated = 174, OpenMusicAlbum = 175, OpenBattleReport = 180,
             BattleReportDone = 186, RiftShowTempleOnGlobalMap = 200, RiftVisitTemple = 201, RiftBuildRiftLab = 202,
             RiftShowUnits = 203, RiftUpgradeBuilding = 204, RiftShowExtraUnits = 205, RiftShowRiftMines = 206,
             RiftShowStoryRaids = 207, RiftShowStrategyUnits = 208, RiftOutro = 209, OpenAllianceCity = 210,
             OpenLotteryWindow = 211, WatchExternalBuildingsVideo = 212, ReadBattleReportWithSpecialAbilities = 220)

}
