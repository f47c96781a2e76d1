/*
 * Gives names to numeric building types, so that other code can compare a type with a constant
 * instead of a bare number. The class has no state and no methods. The constants for single types
 * come first, then three limits, then arrays that collect related ids for searches. The arrays
 * repeat the ids as literals and don't refer to the constants, so an id that changes must be
 * changed in both places. Static constexpr members are implicitly inline, so the constants need no
 * source file.
 */
#pragma once

#include <array>
#include <cstdint>

namespace vantrel {

/// The ids of the building types that the code refers to. The server's configuration defines all types. Similar types
/// don't always have consecutive ids, so use lists such as `BuildingIdsTurrets` instead of ranges.
class BuildingTypeId {
public:
    // Administration and production.
    static constexpr int32_t BuildingIdSenate = 100;
    static constexpr int32_t BuildingIdConsulate = 101;
    static constexpr int32_t BuildingIdUraniumMine = 102;
    static constexpr int32_t BuildingIdUraniumPreparationFactory = 103;
    static constexpr int32_t BuildingIdTitaniteShaft = 104;
    static constexpr int32_t BuildingIdMetallurgicalComplex = 105;
    static constexpr int32_t BuildingIdHousingEstate = 106;
    // Lies outside the run that starts at 100, next to the other two ores, 198 and 199.
    // `BuildingIdsOres` contains all three, while a check for 198 and 199 alone would miss this
    // one.
    static constexpr int32_t BuildingIdHousingEstateOre = 197;
    // Continues the run after 106. The order of the lines isn't always the order of the ids, so
    // look at the number before adding a new one.
    static constexpr int32_t BuildingIdFinancialCorporation = 107;
    static constexpr int32_t BuildingIdWarehouse = 108;
    static constexpr int32_t BuildingIdBank = 109;
    static constexpr int32_t BuildingIdCommandCenter = 110;
    static constexpr int32_t BuildingIdParade = 111;
    static constexpr int32_t BuildingIdBarracks = 112;
    static constexpr int32_t BuildingIdQuarters = 113;
    static constexpr int32_t BuildingIdMotorizedInfantryFactory = 114;
    static constexpr int32_t BuildingIdArmouredUnitsFactory = 115;
    static constexpr int32_t BuildingIdArtillerySystemsCenter = 116;
    static constexpr int32_t BuildingIdArtillerySystemsCenterAdv = 117;
    static constexpr int32_t BuildingIdAirbase = 118;
    static constexpr int32_t BuildingIdAerospaceComplex = 119;
    static constexpr int32_t BuildingIdBlackMarket = 120;
    // Directly below the first flag, which is 601. A range test for flags must start at 601,
    // because `id >= 600` would also accept this building.
    static constexpr int32_t BuildingIdCyborgLaboratory = 600;
    // Level 1 of the detectors. The level can't be computed from the id, but it follows from the
    // position in `BuildingIdsDetectors`: 129 is at index 2, so it is level 3.
    static constexpr int32_t BuildingIdDetectors = 121;
    // Level 1 of the gun turrets. Adding 1 doesn't lead to level 2, which is 131, but to the
    // missile turrets.
    static constexpr int32_t BuildingIdGunTurrets = 122;
    // Level 1 of the missile turrets. The next id, 124, is the trade gate, and level 2 is 134.
    static constexpr int32_t BuildingIdMissileTurrets = 123;
    static constexpr int32_t BuildingIdTradeGate = 124;
    static constexpr int32_t BuildingIdChamberOfCommerce = 125;
    static constexpr int32_t BuildingIdTransportService = 126;
    static constexpr int32_t BuildingIdResearchCenter = 127;

    // Higher levels of detectors and turrets.
    static constexpr int32_t BuildingIdDetectors2 = 128;
    static constexpr int32_t BuildingIdDetectors3 = 129;
    static constexpr int32_t BuildingIdDetectors4 = 130;
    // Level 4 is 130, but 131 to 144 belong to turrets and other buildings, so level 5 continues
    // at 145.
    static constexpr int32_t BuildingIdDetectors5 = 145;
    static constexpr int32_t BuildingIdGunTurrets2 = 131;
    static constexpr int32_t BuildingIdGunTurrets3 = 132;
    static constexpr int32_t BuildingIdGunTurrets4 = 133;
    // Level 4 is 133. The ids 134 to 145 between the two levels belong to other types, so a range
    // from 131 to 146 isn't a test for gun turrets.
    static constexpr int32_t BuildingIdGunTurrets5 = 146;
    static constexpr int32_t BuildingIdMissileTurrets2 = 134;
    static constexpr int32_t BuildingIdMissileTurrets3 = 135;
    static constexpr int32_t BuildingIdMissileTurrets4 = 136;
    // The ids 145, 146 and 147 are level 5 of the detectors, gun turrets and missile turrets, in
    // the same order as 121, 122 and 123 for level 1.
    static constexpr int32_t BuildingIdMissileTurrets5 = 147;

    // Other buildings, with ids from 137.
    static constexpr int32_t BuildingIdIndustrialSyndicate = 137;
    static constexpr int32_t BuildingIdIndustrialRadar = 138;
    static constexpr int32_t BuildingIdArsenal = 139;
    static constexpr int32_t BuildingIdTechnologiesStation = 140;
    static constexpr int32_t BuildingIdDefensiveUnits = 141;
    static constexpr int32_t BuildingIdSpecialForcesUnits = 142;
    static constexpr int32_t BuildingIdPlutoniumWarehouse = 143;
    static constexpr int32_t BuildingIdSkillPointCenter = 144;
    // Continues after 144 with a gap, because 145 to 147 are the fifth levels above.
    static constexpr int32_t BuildingIdIncubator = 148;
    static constexpr int32_t BuildingIdBioreactor = 149;
    static constexpr int32_t BuildingIdBunker = 150;
    static constexpr int32_t BuildingIdGemsLab = 151;
    static constexpr int32_t BuildingIdHospital = 152;
    // Doesn't follow `BuildingIdHospital` directly: 153 to 155 have no constant here. Code that
    // means both hospitals must check 152 and 156, since no list contains them.
    static constexpr int32_t BuildingIdMainHospital = 156;
    static constexpr int32_t BuildingIdUraniumOre = 198;
    // The last id before the walls, which start at 200.
    static constexpr int32_t BuildingIdTitaniteOre = 199;

    // Walls, towers and gates.
    static constexpr int32_t BuildingIdWallLevel1 = 200;
    // The tower has the id after its wall, and the gate the one after that: 200, 201, 202. This
    // holds for all six sets, including the blue one with 212, 213 and 214.
    static constexpr int32_t BuildingIdWallLevel1Tower = 201;
    static constexpr int32_t BuildingIdWallLevel1Gate = 202;
    static constexpr int32_t BuildingIdWallLevel2 = 203;
    static constexpr int32_t BuildingIdWallLevel2Tower = 204;
    static constexpr int32_t BuildingIdWallLevel2Gate = 205;
    static constexpr int32_t BuildingIdWallLevel3 = 206;
    static constexpr int32_t BuildingIdWallLevel3Tower = 207;
    static constexpr int32_t BuildingIdWallLevel3Gate = 208;
    static constexpr int32_t BuildingIdWallLevel4 = 209;
    static constexpr int32_t BuildingIdWallLevel4Tower = 210;
    static constexpr int32_t BuildingIdWallLevel4Gate = 211;
    // The blue set belongs to level 4 but takes the ids where level 5 would be expected. For
    // levels 1 to 4, the wall's id is 200 + 3 * (level - 1). For level 5 this formula would give
    // 212, which is this blue wall, instead of 215.
    static constexpr int32_t BuildingIdWallLevel4Blue = 212;
    static constexpr int32_t BuildingIdWallLevel4TowerBlue = 213;
    static constexpr int32_t BuildingIdWallLevel4GateBlue = 214;
    static constexpr int32_t BuildingIdWallLevel5 = 215;
    static constexpr int32_t BuildingIdWallLevel5Tower = 216;
    static constexpr int32_t BuildingIdWallLevel5Gate = 217;

    // Decorations.
    static constexpr int32_t BuildingIdDecorObject001 = 280;
    // The id is 279 plus the number in the name, without gaps up to 038: 002 is 281 and 038 is
    // 317.
    static constexpr int32_t BuildingIdDecorObject002 = 281;
    static constexpr int32_t BuildingIdDecorObject003 = 282;
    static constexpr int32_t BuildingIdDecorObject004 = 283;
    static constexpr int32_t BuildingIdDecorObject005 = 284;
    static constexpr int32_t BuildingIdDecorObject006 = 285;
    static constexpr int32_t BuildingIdDecorObject007 = 286;
    static constexpr int32_t BuildingIdDecorObject008 = 287;
    static constexpr int32_t BuildingIdDecorObject009 = 288;
    static constexpr int32_t BuildingIdDecorObject010 = 289;
    static constexpr int32_t BuildingIdDecorObject011 = 290;
    static constexpr int32_t BuildingIdDecorObject012 = 291;
    static constexpr int32_t BuildingIdDecorObject013 = 292;
    static constexpr int32_t BuildingIdDecorObject014 = 293;
    static constexpr int32_t BuildingIdDecorObject015 = 294;
    static constexpr int32_t BuildingIdDecorObject016 = 295;
    static constexpr int32_t BuildingIdDecorObject017 = 296;
    static constexpr int32_t BuildingIdDecorObject018 = 297;
    static constexpr int32_t BuildingIdDecorObject019 = 298;
    static constexpr int32_t BuildingIdDecorObject020 = 299;
    static constexpr int32_t BuildingIdDecorObject021 = 300;
    static constexpr int32_t BuildingIdDecorObject022 = 301;
    static constexpr int32_t BuildingIdDecorObject023 = 302;
    static constexpr int32_t BuildingIdDecorObject024 = 303;
    static constexpr int32_t BuildingIdDecorObject025 = 304;
    static constexpr int32_t BuildingIdDecorObject026 = 305;
    static constexpr int32_t BuildingIdDecorObject027 = 306;
    static constexpr int32_t BuildingIdDecorObject028 = 307;
    static constexpr int32_t BuildingIdDecorObject029 = 308;
    static constexpr int32_t BuildingIdDecorObject030 = 309;
    static constexpr int32_t BuildingIdDecorObject031 = 310;
    static constexpr int32_t BuildingIdDecorObject032 = 311;
    static constexpr int32_t BuildingIdDecorObject033 = 312;
    static constexpr int32_t BuildingIdDecorObject034 = 313;
    static constexpr int32_t BuildingIdDecorObject035 = 314;
    static constexpr int32_t BuildingIdDecorObject036 = 315;
    static constexpr int32_t BuildingIdDecorObject037 = 316;
    // The end of the numbered run. No constant here has an id from 318 to 404, and the decorations
    // that start at 405 don't follow the formula.
    static constexpr int32_t BuildingIdDecorObject038 = 317;
    static constexpr int32_t BuildingIdBarrel1 = 405;
    static constexpr int32_t BuildingIdBarrel2 = 406;
    static constexpr int32_t BuildingIdAntiTank = 407;
    static constexpr int32_t BuildingIdLampPost = 408;
    static constexpr int32_t BuildingIdLights = 409;
    static constexpr int32_t BuildingIdProjector = 410;
    static constexpr int32_t BuildingIdTurnpike = 411;
    static constexpr int32_t BuildingIdBox1 = 412;
    static constexpr int32_t BuildingIdBox2 = 413;
    static constexpr int32_t BuildingIdBox3 = 414;
    // The numbered barrels are split: 1 and 2 are 405 and 406, but 3 and 4 are 415 and 416. A
    // range from 405 to 416 would also include the lamp post and the boxes.
    static constexpr int32_t BuildingIdBarrel3 = 415;
    static constexpr int32_t BuildingIdBarrel4 = 416;
    // The first of five consecutive ids, 417 to 421, that share a name prefix. No list collects
    // them.
    static constexpr int32_t BuildingId2011May9_Fire = 417;
    static constexpr int32_t BuildingId2011May9_Flag = 418;
    static constexpr int32_t BuildingId2011May9_StatueGold = 419;
    static constexpr int32_t BuildingId2011May9_StatueSilver = 420;
    static constexpr int32_t BuildingId2011May9_Tank = 421;

    // Roads, robots and a barrel.
    static constexpr int32_t BuildingIdRoad01 = 500;
    static constexpr int32_t BuildingIdRoad02 = 501;
    // The robots form three groups of three: 506 to 508, 510 to 512 and 514 to 516. No list
    // collects them, so a check for robots has to cover each group.
    static constexpr int32_t BuildingIdRobot1 = 506;
    static constexpr int32_t BuildingIdRobot2 = 507;
    static constexpr int32_t BuildingIdRobot3 = 508;
    // Lies between two groups of robots, so a single range from 506 to 516 would wrongly count
    // this barrel as a robot.
    static constexpr int32_t BuildingIdCyborgBarrel = 509;
    static constexpr int32_t BuildingIdRobot21 = 510;
    static constexpr int32_t BuildingIdRobot22 = 511;
    static constexpr int32_t BuildingIdRobot23 = 512;
    // Starts at 514, because 513 has no constant here.
    static constexpr int32_t BuildingIdRobot31 = 514;
    static constexpr int32_t BuildingIdRobot32 = 515;
    static constexpr int32_t BuildingIdRobot33 = 516;

    // Flags, from 601 to 638.
    static constexpr int32_t BuildingIdUkraineFlagId = 601;
    // The 38 flags have no gaps and there is no list of them, so here a range test works. The
    // position of a flag is its id minus 601: 605 gives 4.
    static constexpr int32_t BuildingIdBelarusFlagId = 602;
    static constexpr int32_t BuildingIdRussiaFlagId = 603;
    static constexpr int32_t BuildingIdGreatBritainFlagId = 604;
    static constexpr int32_t BuildingIdUsaFlagId = 605;
    static constexpr int32_t BuildingIdCanadaFlagId = 606;
    static constexpr int32_t BuildingIdChinaFlagId = 607;
    static constexpr int32_t BuildingIdConfederationFlagId = 608;
    static constexpr int32_t BuildingIdGermanyFlagId = 609;
    static constexpr int32_t BuildingIdMutantFlagId = 610;
    static constexpr int32_t BuildingIdItalyFlagId = 611;
    static constexpr int32_t BuildingIdSouthKoreaFlagId = 612;
    static constexpr int32_t BuildingIdFranceFlagId = 613;
    static constexpr int32_t BuildingIdJollyRogerFlagId = 614;
    static constexpr int32_t BuildingIdWastelandFlagId = 615;
    static constexpr int32_t BuildingIdSpainFlagId = 616;
    static constexpr int32_t BuildingIdTurkeyFlagId = 617;
    static constexpr int32_t BuildingIdAustraliaFlagId = 618;
    static constexpr int32_t BuildingIdScotlandFlagId = 619;
    static constexpr int32_t BuildingIdNorthernIrelandFlagId = 620;
    static constexpr int32_t BuildingIdKazakhstanFlagId = 621;
    static constexpr int32_t BuildingIdIrishFlagId = 622;
    static constexpr int32_t BuildingIdMexicoFlagId = 623;
    static constexpr int32_t BuildingIdSwedenFlagId = 624;
    static constexpr int32_t BuildingIdAzerbaijanFlagId = 625;
    static constexpr int32_t BuildingIdIndonesiaFlagId = 626;
    static constexpr int32_t BuildingIdGeorgiaFlagId = 627;
    static constexpr int32_t BuildingIdPortugalFlagId = 628;
    static constexpr int32_t BuildingIdFinnishFlagId = 629;
    static constexpr int32_t BuildingIdEgyptFlagId = 630;
    static constexpr int32_t BuildingIdDutchFlagId = 631;
    static constexpr int32_t BuildingIdDenmarkFlagId = 632;
    static constexpr int32_t BuildingIdBulgariaFlagId = 633;
    static constexpr int32_t BuildingIdBrazilFlagId = 634;
    static constexpr int32_t BuildingIdNewZealandFlagId = 635;
    static constexpr int32_t BuildingIdPhilippinesFlagId = 636;
    static constexpr int32_t BuildingIdArmeniaFlagId = 637;
    // The upper end of the flags. If a flag gets an id above 638, each range test for flags must
    // be extended too.
    static constexpr int32_t BuildingIdPolandFlagId = 638;

    // Decorations for holidays and events.
    static constexpr int32_t BuildingIdSculpture1 = 700;
    static constexpr int32_t BuildingIdSculpture2 = 701;
    // Isn't 702, as the names suggest. That id has no constant here.
    static constexpr int32_t BuildingIdSculpture3 = 703;
    static constexpr int32_t BuildingIdDecorSoldier1 = 704;
    static constexpr int32_t BuildingIdDecorSoldier2 = 705;
    static constexpr int32_t BuildingIdGibbet = 706;
    static constexpr int32_t BuildingIdCyborgHell = 707;
    static constexpr int32_t BuildingIdCyborgPumpkin = 708;
    static constexpr int32_t BuildingIdStalker = 709;
    static constexpr int32_t BuildingIdCyberdog = 710;
    static constexpr int32_t BuildingIdDogStuff = 711;
    static constexpr int32_t BuildingIdCar1 = 712;
    static constexpr int32_t BuildingIdCar2 = 713;
    static constexpr int32_t BuildingIdCar3 = 714;
    static constexpr int32_t BuildingIdCar4 = 715;
    static constexpr int32_t BuildingIdWallDecor1 = 716;
    static constexpr int32_t BuildingIdWallDecor2 = 717;
    static constexpr int32_t BuildingIdTowerDecor = 718;
    static constexpr int32_t BuildingIdNY1ChristmasTreeStandard = 719;
    static constexpr int32_t BuildingIdNY2ChristmasTreeRadioactive = 720;
    static constexpr int32_t BuildingIdNY3MajorClaus = 721;
    // The number after `NY` doesn't follow the id: `NY7` stands at both 722 and 725, with `NY6` at
    // 724 between them. 723 has no constant here.
    static constexpr int32_t BuildingIdNY7ChristmasValkyrie1 = 722;
    static constexpr int32_t BuildingIdNY6Yeti = 724;
    static constexpr int32_t BuildingIdNY7ChristmasValkyrie2 = 725;
    static constexpr int32_t BuildingIdNY8Class2GIFTBox = 726;
    static constexpr int32_t BuildingIdNY9AuroraOstentatious = 727;
    static constexpr int32_t BuildingIdNY10Fireworks = 728;
    static constexpr int32_t BuildingIdNY11MemorialFireworks = 729;
    static constexpr int32_t BuildingIdNYSnowman = 730;
    static constexpr int32_t BuildingIdNYDeer = 731;
    static constexpr int32_t BuildingIdNYSledge = 732;
    static constexpr int32_t BuildingIdNYRobot1 = 733;
    static constexpr int32_t BuildingIdNYRobot2 = 734;
    // The four ids for 2012 are 735 to 738, and the four for 2013 are 744 to 747. They aren't
    // adjacent, so a check for both years needs two ranges.
    static constexpr int32_t BuildingId2012StValentines1 = 735;
    static constexpr int32_t BuildingId2012StValentines2 = 736;
    static constexpr int32_t BuildingId2012StValentines3 = 737;
    static constexpr int32_t BuildingId2012StValentines4 = 738;
    static constexpr int32_t BuildingId2012Feb23Bomb = 739;
    static constexpr int32_t BuildingId2012Feb23Hologram = 740;
    static constexpr int32_t BuildingId2012Feb23Transformer = 741;
    static constexpr int32_t BuildingId2012Feb23Gun = 742;
    // Stands alone between the groups for 2012 and 2013, so a range from 735 to 747 would include
    // it.
    static constexpr int32_t BuildingIdFailureToEmitters = 743;
    static constexpr int32_t BuildingId2013StValentines1 = 744;
    static constexpr int32_t BuildingId2013StValentines2 = 745;
    static constexpr int32_t BuildingId2013StValentines3 = 746;
    static constexpr int32_t BuildingId2013StValentines4 = 747;
    // The id is 754 plus the number in the name, up to 762 for the eighth.
    static constexpr int32_t BuildingIdNY14Decor1 = 755;
    static constexpr int32_t BuildingIdNY14Decor2 = 756;
    static constexpr int32_t BuildingIdNY14Decor3 = 757;
    static constexpr int32_t BuildingIdNY14Decor4 = 758;
    static constexpr int32_t BuildingIdNY14Decor5 = 759;
    static constexpr int32_t BuildingIdNY14Decor6 = 760;
    static constexpr int32_t BuildingIdNY14Decor7 = 761;
    static constexpr int32_t BuildingIdNY14Decor8 = 762;

    // Other buildings, with ids from 800.
    static constexpr int32_t BuildingIdExtractorRig = 800;
    static constexpr int32_t BuildingIdWomanStatue = 801;
    static constexpr int32_t BuildingIdRepairingRobot = 802;
    static constexpr int32_t BuildingIdDefenseCenter = 803;
    // The names of the four boosters, 804 to 807, lack the `Id` of the other names, so a text
    // search for `BuildingId` doesn't find them.
    static constexpr int32_t BuildingLightBarracksBooster = 804;
    static constexpr int32_t BuildingHeavyBarracksBooster = 805;
    static constexpr int32_t BuildingTankDepotBooster = 806;
    static constexpr int32_t BuildingLightAirfieldBooster = 807;
    // Higher than the ids of the future city, 810 to 823, but not a part of it. So `id >= 810`
    // isn't a test for the future city.
    static constexpr int32_t BuildingIdLogisticsCenter = 850;
    static constexpr int32_t BuildingIdDragon = 1000;
    // The highest id in this class. An array indexed directly by these ids would need 1002
    // elements, most of them unused.
    static constexpr int32_t BuildingIdGeneralHeadquarters = 1001;

    // Buildings of the future city, which is the second part of the player's base.
    static constexpr int32_t FuturePlasmaMine = 810;
    static constexpr int32_t FuturePlasmaStorage = 811;
    // `SlotKindId` has an enumerator with the same name but the value 101. That one is a kind of
    // slot, while 812 is a type of building, so don't exchange them.
    static constexpr int32_t FutureBarracks = 812;
    static constexpr int32_t FutureIncreasePlasmaProduction = 813;
    // `BuildingIdsGates` doesn't contain this id. Code that must treat both cities alike has to
    // check it separately.
    static constexpr int32_t FutureGate = 814;
    static constexpr int32_t FutureUraniumMine = 815;
    static constexpr int32_t FutureTitaniteShaft = 816;
    static constexpr int32_t FutureHousingEstate = 817;
    static constexpr int32_t FutureWarehouse = 818;
    static constexpr int32_t FutureBank = 819;
    // Not in `BuildingIdsWalls`. The order of the older sets doesn't apply either: the tower is
    // the next id, 821, but the gate is 814.
    static constexpr int32_t FutureWall = 820;
    static constexpr int32_t FutureTower = 821;
    // This id and 823 aren't in the lists of turrets, which only contain the five levels of the
    // older types.
    static constexpr int32_t FutureGunTurrets = 822;
    static constexpr int32_t FutureMissileTurrets = 823;

    // Limits and lists of ids.
    static constexpr int32_t MutagenBarrelsLimit = 22;
    // A limit and not a type. It is an `int32_t` like the ids, so the compiler doesn't notice if
    // the two are mixed up.
    static constexpr int32_t RobotLimit = 10;
    static constexpr int32_t HeligetRobotLimit = 6;

    // The index isn't always the level minus 1: index 3 is level 4, index 4 is the blue wall of
    // level 4, and index 5 is level 5.
    static constexpr std::array<int32_t, 6> BuildingIdsWalls = {200, 203, 206, 209, 212, 215};
    // Has the same order as `BuildingIdsWalls`, so equal indexes belong to the same set: index 4
    // is 214 here and 212 there.
    static constexpr std::array<int32_t, 6> BuildingIdsGates = {202, 205, 208, 211, 214, 217};
    // Sorted by level, so the level is the index plus 1: 133 is at index 3 and has level 4. Keep
    // this order when adding a level.
    static constexpr std::array<int32_t, 5> BuildingIdsTurrets = {122, 131, 132, 133, 146};
    static constexpr std::array<int32_t, 5> BuildingIdsMissileTurrets = {123, 134, 135, 136, 147};
    static constexpr std::array<int32_t, 5> BuildingIdsDetectors = {121, 128, 129, 130, 145};
    // Has the same order as the walls and gates. Index 5 gives wall 215, tower 216 and gate 217.
    static constexpr std::array<int32_t, 6> BuildingIdsTowers = {201, 204, 207, 210, 213, 216};
    // Not sorted by id, so a binary search would fail. Search it from start to end.
    static constexpr std::array<int32_t, 3> BuildingIdsOres = {198, 199, 197};
    static constexpr std::array<int32_t, 2> BuildingIdsRoads = {500, 501};
    // `BuildingIdsTurrets` followed by `BuildingIdsMissileTurrets`, so from index 5 the levels
    // start again. A new level must be added here as well, and the size raised: too many values
    // don't compile, while a size that is too large fills the rest with 0.
    static constexpr std::array<int32_t, 10> BuildingIdsGunMissileTurrets = {122, 131, 132, 133, 146,
                                                                              123, 134, 135, 136, 147};
    // The gun turrets followed by the detectors, without missile turrets. Index 7 is 129, which is
    // level 3 of the detectors.
    static constexpr std::array<int32_t, 10> BuildingIdsGunTurretsDetectors = {122, 131, 132, 133, 146,
                                                                                121, 128, 129, 130, 145};
};

}
