#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/// The ids of the technologies that the code refers to.
VANTREL_ENUM(TechnologyTypeId, int32_t,
    CommandCenter = 1050, Parade = 1051, TradeGate = 1052, TransportService = 1053, ChamberOfCommerce = 1054,
    FinancialCorporation = 1055, MetallurgicalComplex = 1056, UraniumPreparationFactory = 1057, Barracks = 1058,
    CyberDog = 1059, Quarters = 1060, Fury = 1061, MotorizedInfantryFactory = 1062, Scorpio = 1078,
    ArmouredUnitsFactory = 1063, Elephant = 1079, ArtillerySystemsCenter = 1065, Volcano = 1068,
    ArtillerySystemsCenterAdv = 1066, Mars = 1069, EmbrasureSystems = 1072, EmbrasureSystems2 = 1073,
    EmbrasureSystems3 = 1074, EmbrasureSystems4 = 1075, EmbrasureSystems5 = 1089, EmbrasureSystems6 = 1100,
    Airbase = 1076, AerospaceComplex = 1070, PhotonCaesar = 1071, Nike = 1080, DefensiveTroops1 = 1081,
    DefensiveTroops2 = 1082, DefensiveTroops3 = 1083, DefensiveTroops4 = 1084, SpecialForcesTroops1 = 1085,
    SpecialForcesTroops2 = 1086, SpecialForcesTroops3 = 1087, SpecialForcesTroops4 = 1088, IncubatorTroops1 = 1090,
    IncubatorTroops2 = 1091, IncubatorTroops3 = 1092, IncubatorTroops4 = 1093, EarlyIncubatorTroops1 = 1094,
    EarlyIncubatorTroops2 = 1095, EarlyIncubatorTroops3 = 1096, EarlyIncubatorTroops4 = 1097, NumberOfMarches = 1098,
    TechIdPveArmySize = 1099, TechIdPvpArmySize = 1221, TechIdCooperativeAttackArmySize = 1222,
    TechIdDynamicMinesMiningSpeed = 1101, CreditsProduction = 1102, UraniumProduction = 1103, TitaniteProduction = 1104,
    DailyQuestsResources = 1105, DailyQuestsGemDropRate = 1106, HeroItemsBreakingTimeInfantry = 1108,
    HeroItemsBreakingTimeArmoured = 1109, HeroItemsBreakingTimeArtillery = 1110, HeroItemsBreakingTimeAir = 1111,
    HeroItemsDustBonusInfantry = 1112, HeroItemsDustBonusArmoured = 1113, HeroItemsDustBonusArtillery = 1114,
    HeroItemsDustBonusAir = 1115, TechIdHospitalHealingLimitQueue = 1216, FutureTechPassToNewEra = 1224,
    FutureTechInfantry = 1225, FutureTechInfantryOffence = 1226, FutureTechInfantryDefence = 1227,
    FutureTechInfantryResurrectionPrice = 1228, FutureTechInfantryResurrectionCapacity = 1229,
    FutureTechInfantrySpecialAbilityOffence = 1230, FutureTechInfantrySpecialAbilityDefence = 1231,
    FutureTechInfantrySpecialAbilityOffenceProbability = 1232,
    FutureTechInfantrySpecialAbilityDefenceProbability = 1233, FutureTechArmoured = 1234,
    FutureTechArmouredOffence = 1235, FutureTechArmouredDefence = 1236, FutureTechArmouredResurrectionPrice = 1237,
    FutureTechArmouredResurrectionCapacity = 1238, FutureTechArmouredSpecialAbilityOffence = 1239,
    FutureTechArmouredSpecialAbilityDefence = 1240, FutureTechArmouredSpecialAbilityOffenceProbability = 1241,
    FutureTechArmouredSpecialAbilityDefenceProbability = 1242, FutureTechArtillery = 1243,
    FutureTechArtilleryOffence = 1244, FutureTechArtilleryDefence = 1245, FutureTechArtilleryResurrectionPrice = 1246,
    FutureTechArtilleryResurrectionCapacity = 1247, FutureTechArtillerySpecialAbilityOffence = 1248,
    FutureTechArtillerySpecialAbilityDefence = 1249, FutureTechArtillerySpecialAbilityOffenceProbability = 1250,
    FutureTechArtillerySpecialAbilityDefenceProbability = 1251, FutureTechFuturePlasmaProduction = 1252,
    FutureTechAir = 1253, FutureTechAirOffence = 1254, FutureTechAirDefence = 1255,
    FutureTechAirResurrectionPrice = 1256, FutureTechAirResurrectionCapacity = 1257,
    FutureTechAirSpecialAbilityOffence = 1258, FutureTechAirSpecialAbilityDefence = 1259,
    FutureTechAirSpecialAbilityOffenceProbability = 1260, FutureTechAirSpecialAbilityDefenceProbability = 1261,
    FutureTechPerimeter1 = 1262, FutureTechPerimeter2 = 1263, FutureTechPerimeter3 = 1264, FutureTechPerimeter4 = 1265,
    TechUniversalTraps1Power = 1266, TechUniversalTraps1MaxCount = 1267, TechUniversalTraps1ConstructionTime = 1268,
    TechInfantryTraps1Power = 1269, TechInfantryTraps1MaxCount = 1270, TechInfantryTraps1ConstructionTime = 1271,
    TechArmouredTraps1Power = 1272, TechArmouredTraps1MaxCount = 1273, TechArmouredTraps1ConstructionTime = 1274,
    TechArtilleryTraps1Power = 1275, TechArtilleryTraps1MaxCount = 1276, TechArtilleryTraps1ConstructionTime = 1277,
    TechAerospaceTraps1Power = 1278, TechAerospaceTraps1MaxCount = 1279, TechAerospaceTraps1ConstructionTime = 1280,
    TechOpenTrapsMark2 = 1281, TechUniversalTraps2Power = 1282, TechUniversalTraps2MaxCount = 1283,
    TechUniversalTraps2ConstructionTime = 1284, TechInfantryTraps2Power = 1285, TechInfantryTraps2MaxCount = 1286,
    TechInfantryTraps2ConstructionTime = 1287, TechArmouredTraps2Power = 1288, TechArmouredTraps2MaxCount = 1289,
    TechArmouredTraps2ConstructionTime = 1290, TechArtilleryTraps2Power = 1291, TechArtilleryTraps2MaxCount = 1292,
    TechArtilleryTraps2ConstructionTime = 1293, TechAerospaceTraps2Power = 1294, TechAerospaceTraps2MaxCount = 1295,
    TechAerospaceTraps2ConstructionTime = 1296)

}
