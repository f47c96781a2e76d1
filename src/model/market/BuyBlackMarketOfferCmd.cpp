#include "model/market/BuyBlackMarketOfferCmd.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "model/army/Troops.h"
#include "model/army/TroopsAddUndoState.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/BuildingKinds.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/DrawingPart.h"
#include "model/economy/DrawingWrapper.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/market/BlackMarketNotifications.h"
#include "model/market/BlackMarketTroopsType.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserBlackMarketData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/ComplexSource.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/TournamentStatistics.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(BuyBlackMarketOfferInput, Object,
    FIELD(TypeId, "i"),
    FIELD(Number, "n"),
    FIELD(XPos, "x"),
    FIELD(YPos, "y"),
    FIELD(Mirrored, "m"),
    FIELD(SlotId, "s"))

VANTREL_TYPE(BuyBlackMarketOfferOutput, Object,
    FIELD(SceneObjectId, "i"),
    FIELD(Price, "p"),
    FIELD(TournamentUserPointsDiff, "g"))

static constexpr int32_t MaxTowers = 12;
static constexpr int32_t MaxGates = 4;

static const StaticBlackMarketData& Market() { return *StaticData::Current()->BlackMarketData; }

/// Throws an error with this code and message if the condition isn't met.
static void Require(bool isMet, ErrorCode code, const char* message) {
    if (!isMet) throw ClientLogicException(code, message);
}

static void RequireLevel(const UserReadGuard& user, int32_t level) {
    Require(user.Experience().Level() >= level, ErrorCode::Kit_WrongUserLevel, "Too low user level to buy offer");
}

BuyBlackMarketOfferCmd::BuyBlackMarketOfferCmd(const Ref<BuyBlackMarketOfferInput>& input)
    : UserEditCmd("BlackMarket.Buy", input) {
    EventCategory = EventCategory::Shop;
}

bool BuyBlackMarketOfferCmd::IsForCrystals() const { return _price->BlackCrystals > 0; }

/// Checks if the player can buy the troops, the building or the part of a drawing. Players collect the parts of a
/// drawing because the research of some technologies requires the complete drawing. `Number` is the number of troops,
/// or the index of the part.
void BuyBlackMarketOfferCmd::Validate(const UserReadGuard& user, const Input& input) {
    _type = StaticData::GetObjectType(input->TypeId);
    if (!_type || (!_type->IsTroop() && !_type->DrawingInfo && !_type->IsBuilding()))
        throw ClientLogicException("Can buy only troops or drawings or buildings.");
    _price = user.Shop().GetBlackMarketPrice(input->TypeId, input->Number);
    Require(_price != nullptr, ErrorCode::Generic_InvalidObjectType, "Not for sale");
    _payment.Require(user, _price, "Not enought resources");
    if (_type->IsTroop())
        ValidateTroops(user, input->Number);
    else if (_type->DrawingInfo)
        ValidateDrawing(user, input->Number);
    else
        ValidateBuilding(user, *input);
}

/// Checks the player's level, the daily limit and the number of troops. Strategy troops, which make other troops
/// stronger, have their own required level and daily limit. Missiles have an additional required level.
void BuyBlackMarketOfferCmd::ValidateTroops(const UserReadGuard& user, int32_t count) const {
    const auto& market = Market();
    const auto& info = *_type->TroopsInfo;
    if (info.IsStrategy()) {
        RequireLevel(user, market.StrategyTroopsMinimalUserLevel);
        Require(user.BlackMarket().StrategyTroopsPurchasesCount() < market.StrategyTroopsPurchasesDailyLimit,
                ErrorCode::BlackMarket_StrategyTroopsPurchaseDailyLimitReached,
                "Daily limit of purchased strategy troops is reached");
    } else {
        RequireLevel(user, market.TroopsMinimalUserLevel);
        if (info.GroupId == TroopsGroupId::Missile) RequireLevel(user, market.MissilesMinimalUserLevel);
        Require(user.BlackMarket().TroopsPurchasesCount() < market.TroopsPurchasesDailyLimit,
                ErrorCode::BlackMarket_TroopsPurchaseDailyLimitReached, "Daily limit of purchased troops is reached");
    }
    const auto offer = market.AvailableTroopsTypes().FirstOrDefault(
        [this](const auto& each) { return static_cast<int32_t>(each->TroopsTypeId) == _type->Id; });
    Require(offer && (!offer->SaleToDateTime || *offer->SaleToDateTime >= user.Normalization().Time()),
            ErrorCode::Generic_InvalidObjectType, "Invalid troops type");
    Require(offer->MinCount <= count && count <= offer->MaxCount, ErrorCode::Generic_TroopsWrongCount,
            "Invalid troops count set");
}

/// Some technologies can only be researched with a drawing. Throws if the black market doesn't sell the drawing of this
/// technology to the player. The setting `SellNearestNeededDrawings` decides which rule applies:
/// - If it is off, the player must already have the technology, or be able to research it next. The drawing must also
///   have a price in the configuration.
/// - If it is on, the player must be able to research the technology next. Drawings that cost crystals are always sold.
static void RequireSoldDrawing(const UserReadGuard& user, int32_t technologyId, bool isForCrystals) {
    const bool canBeResearchedNext = user.Technologies().GetNearestUnlearnedTechnologiesWithDrawings().Any(
        [&](const auto& technology) { return technology->Id == technologyId; });
    if (!Features()->BlackMarket->SellNearestNeededDrawings) {
        Require(Market().PriceByTechnologyId && Market().PriceByTechnologyId.ContainsKey(technologyId),
                ErrorCode::Generic_InvalidObjectType, "Invalid drawing type");
        Require(canBeResearchedNext || user.Technologies().Find(technologyId),
                ErrorCode::BlackMarket_TechnologyShouldBeLearnedOrBeNearestToLearn,
                "Technology should be learned or be nearest to learn");
    } else if (!isForCrystals) {
        Require(canBeResearchedNext, ErrorCode::BlackMarket_TechnologyShouldBeNearestToLearn,
                "Technology should be nearest to learn");
    }
}

/// Checks if the player can buy this part of a drawing. Parts that are paid with crystals require no level and have no
/// daily limit, but the player can buy each of them only once.
void BuyBlackMarketOfferCmd::ValidateDrawing(const UserReadGuard& user, int32_t part) const {
    const auto& market = Market();
    const bool isForCrystals = IsForCrystals();
    if (!isForCrystals) {
        RequireLevel(user, market.DrawingsMinimalUserLevel);
        // Players who have the city of the future, a second part of the base, have no daily limit.
        Require(user.FutureCity().FutureCityAvailable() ||
                    user.BlackMarket().DrawingsPurchasesCount() < market.DrawingsPurchasesDailyLimit,
                ErrorCode::BlackMarket_DrawingPurchaseDailyLimitReached,
                "Daily limit of purchased drawings is reached");
    }
    RequireSoldDrawing(user, StaticData::GetTechnologyId(_type->Id), isForCrystals);
    Require(part >= 0 && part < _type->DrawingInfo->PartsCount, ErrorCode::Drawing_PartNotFound, "Wrong part number");
    DrawingPart wantedPart;
    wantedPart.TypeId = _type->Id;
    wantedPart.Part = part;
    Require(!isForCrystals || !user.Drawings().HasDrawingPart(wantedPart),
            ErrorCode::BlackMarket_DrawingPartAlreadyPurchased, "Drawing part is already purchased");
}

/// Returns the number of the player's best defence technology, or 0 if the player has none. The technologies are
/// numbered from 1. The number decides which buildings the black market sells to the player.
static int32_t GetCurrentDefensiveTechLevel(const UserReadGuard& user) {
    using enum TechnologyTypeId;
    static constexpr auto EmbrasureTechnologies = {EmbrasureSystems, EmbrasureSystems2, EmbrasureSystems3,
                                                   EmbrasureSystems4, EmbrasureSystems5};
    int32_t number = 0, bestNumber = 0;
    for (const auto id : EmbrasureTechnologies) {
        ++number;
        if (user.Technologies().HasActiveTechnology(static_cast<int32_t>(id))) bestNumber = number;
    }
    return bestNumber;
}

static bool IsTurret(int32_t typeId) {
    const auto isAmong = [typeId](const auto& ids) { return std::find(ids.begin(), ids.end(), typeId) != ids.end(); };
    return isAmong(BuildingTypeId::BuildingIdsTurrets) || isAmong(BuildingTypeId::BuildingIdsMissileTurrets);
}

static void RequireRoom(bool isThere) { Require(isThere, ErrorCode::Shop_ObjectLimitReached, "Object limit reached"); }

/// Checks if the base can contain one more building of this kind. Turrets of all types share one limit. Towers and
/// gates have such limits too.
static void RequireRoomForDefence(const SectorWrapper& sector, const SceneObjectType& type) {
    if (IsTurret(type.Id))
        RequireRoom(sector.Buildings().Count([](const auto& each) { return IsTurret(each->TypeId); }) <
                    StaticData::Current()->MaxDefenceObjects);
    if (type.BuildingInfo->GroupId != BuildingGroupId::Defensive) return;
    const auto kind = type.BuildingInfo->DefensiveKind;
    RequireRoom(kind != DefensiveKind::Tower || sector.GetTowers().Count() < MaxTowers);
    RequireRoom(kind != DefensiveKind::Gate || sector.GetGates().Count() < MaxGates);
}

/// Checks if the player can buy this building. The black market only sells defensive buildings, and the player's
/// defence technology decides which types. The number of purchases is limited per day and for each type. The base can
/// also contain only a limited number of such buildings.
void BuyBlackMarketOfferCmd::ValidateBuilding(const UserReadGuard& user, const BuyBlackMarketOfferInput& input) const {
    const auto& market = Market();
    const auto& sector = user.Sector();
    const auto requireSold = [](bool isSold) {
        Require(isSold, ErrorCode::Generic_InvalidObjectType, "Building is not supported");
    };
    if (!input.SlotId) throw ArgumentException("SlotId is required");
    RequireLevel(user, market.BuildingsMinimalUserLevel);
    // The server also uses this error code for the daily limit, in spite of the code's name.
    Require(user.BlackMarket().BuildingsPurchasesCount() < market.BuildingsPurchasesDailyLimit,
            ErrorCode::BlackMarket_BuildingPositionShouldBeSet, "Daily limit of purchased buildings is reached");
    constexpr int32_t AnyLevel = 0;
    RequireRoom(sector.GetBuildingsCount(_type->Id, AnyLevel) < user.Shop().LimitWithBonuses(*_type));
    const auto& limits = market.TotalLimitByDefensiveBuildingTypeId;
    requireSold(limits && limits.ContainsKey(_type->Id));
    Require(user.BlackMarket().GetPurchasedSceneObjectsCount(_type->Id) < limits[_type->Id],
            ErrorCode::BlackMarket_BoughtBuildingTypeLimitReached, "Bought building type");
    const auto& types = market.DefensiveBuildingTypeIdsByLevel;
    const int32_t techLevel = GetCurrentDefensiveTechLevel(user);
    requireSold(types && techLevel < types.Count() && types[techLevel] && types[techLevel].Contains(_type->Id));
    Require(input.XPos && input.YPos, ErrorCode::BlackMarket_BuildingPositionShouldBeSet,
            "Building position should be set");
    RequireRoomForDefence(sector, *_type);
}

/// Gives the goods and takes the price before the server has answered. Then updates what the player can buy.
void BuyBlackMarketOfferCmd::PreEdit(UserEditGuard& user, const Input& input) {
    const auto updateOffers = [](UserEditGuard& user) {
        // The purchase can meet the requirements of other buildings and technologies, so check these again. The other
        // conditions stay the same, for example whether an object has its highest level.
        user.Buying().Update(BuyingCheck::Requirements);
    };
    AddUndo(updateOffers);  // undo steps run backwards, so this one runs last
    if (_type->IsTroop())
        BuyTroops(user, input->Number);
    else if (_type->DrawingInfo)
        BuyDrawing(user, input->Number);
    else
        BuyBuilding(user, *input);
    AddUndo(_payment.Pay(user));
    updateOffers(user);
}

/// Adds the troops to the player's army. If the setting `HideTroopsToBunker` is on, they go to the bunker, where
/// attackers can't reach them. The purchase counts once for the daily limit, regardless of the number of troops.
void BuyBlackMarketOfferCmd::BuyTroops(UserEditGuard& user, int32_t count) {
    const auto troops = Troops::From(_type->Id, count);
    const auto counter = _type->TroopsInfo->IsStrategy() ? &UserBlackMarketData::StrategyTroopsPurchasesCount
                                                         : &UserBlackMarketData::TroopsPurchasesCount;
    const bool canUseBunker = Features()->HideTroopsToBunker;
    const auto addedTroops = user.Troops().AddTroops(*troops, canUseBunker);
    user.BlackMarket().CountPurchases(counter, 1);
    user.Stats().TroopsBuilt(*troops);
    AddUndo([=](UserEditGuard& user) {
        user.Troops().RemoveTroops(*addedTroops);
        user.BlackMarket().CountPurchases(counter, -1);
        user.Stats().TroopsBuiltCancelled(*troops);
    });
}

/// Gives the player a part of a drawing and counts the purchase for the daily limit. Parts that are paid with crystals
/// don't count.
void BuyBlackMarketOfferCmd::BuyDrawing(UserEditGuard& user, int32_t part) {
    const auto boughtPart = New<DrawingPart>();
    boughtPart->TypeId = _type->Id;
    boughtPart->Part = part;
    const int32_t countedPurchases = IsForCrystals() ? 0 : 1;
    user.Drawings().AddDrawingPart(*boughtPart);
    user.BlackMarket().CountPurchases(&UserBlackMarketData::DrawingsPurchasesCount, countedPurchases);
    AddUndo([=](UserEditGuard& user) {
        user.Drawings().RemoveDrawingPart(*boughtPart);
        user.BlackMarket().CountPurchases(&UserBlackMarketData::DrawingsPurchasesCount, -countedPurchases);
    });
}

/// Gives the player the experience and wisdom points for a new building, and counts the purchase for the limits. The
/// building itself needs an id from the server, so Edit() places it in the base after the server has answered.
void BuyBlackMarketOfferCmd::BuyBuilding(UserEditGuard& user, const BuyBlackMarketOfferInput& input) {
    _building = New<SceneObject>();
    _building->TypeId = _type->Id;
    _building->BuildingInfo = New<BuildingObjInfo>();
    _building->ConstructionInfo = New<ConstructionObjInfo>();
    _building->ConstructionInfo->Level = 1;
    _building->GraphicsInfo = New<GraphicsObjInfo>();
    _building->GraphicsInfo->X = *input.XPos;
    _building->GraphicsInfo->Y = *input.YPos;
    _building->GraphicsInfo->IsMirrored = input.Mirrored.value_or(false);
    _building->GraphicsInfo->SlotId = *input.SlotId;

    const int32_t points = user.Experience().GetPoints(_building, /*forNextLevel=*/false);
    AddUndo([addedPoints = user.Experience().AddPoints(points, /*addToTournament=*/true)](UserEditGuard& user) {
        user.Experience().RemovePoints(*addedPoints, /*addToTournament=*/true);
    });
    AddUndo(user.Wisdom().AddPoints(points));
    const auto countPurchase = [id = _type->Id](UserEditGuard& user, int32_t count) {
        user.BlackMarket().CountSceneObjectPurchases(id, count);
        user.BlackMarket().CountPurchases(&UserBlackMarketData::BuildingsPurchasesCount, count);
    };
    countPurchase(user, 1);
    AddUndo([=](UserEditGuard& user) { countPurchase(user, -1); });
    user.Stats().ObjectFinished(*_building);  // the server corrects these statistics, so they need no undo step
}

/// Adds the tournament points that the server has calculated, and counts bought troops for quests. Places a bought
/// building in the base, because the server has now sent its id.
void BuyBlackMarketOfferCmd::Edit(UserEditGuard& user, const Input& input, const Output& output) {
    user.GlobalEvents().ApplyTournamentStatistics(output->TournamentUserPointsDiff);
    if (_type->IsTroop()) {
        QuestCompletionByTroops::TryComplete(user, _type->Id, input->Number);
        const auto questSource = New<ComplexSource>();
        questSource->TroopsTypeId = _type->Id;
        questSource->Count = input->Number;
        for (const auto quest : {PeriodicQuestPrototypeId::TrainTroops, PeriodicQuestPrototypeId::BuyTroops})
            QuestCompletionPeriodic::TryComplete(user, quest, questSource);
    }
    if (_building) {
        _building->Id = output->SceneObjectId.value_or(0);
        user.Sector().PlaceObject(_building);
    }
}

/// Tells the player that the purchase was successful.
void BuyBlackMarketOfferCmd::Finish(UserEditGuard& user, const Input& input, const Output&) {
    auto& notifications = user.Notifications();
    if (_type->IsTroop())
        notifications.Enqueue(New<BlackMarketTroopsBoughtNotification>(_type->Id, input->Number));
    else if (_type->DrawingInfo)
        notifications.Enqueue(New<BlackMarketDrawingBoughtNotification>(_type->Id, input->Number));
    else
        notifications.Enqueue(New<BlackMarketBuildingBoughtNotification>(_type->Id));
}

}
