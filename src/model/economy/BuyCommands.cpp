#include "model/economy/BuyCommands.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/ConstructionSteps.h"
#include "model/economy/DrawingWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyResearchedNotification.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/messages/InvitationWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectFactory.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/TournamentStatistics.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(BuyInput, Object,
    FIELD(SceneObject, "o"),
    FIELD(BuyInstantly, "n"))

VANTREL_TYPE(BuyOutput, Object,
    FIELD(Id, "i"),
    FIELD(Price, "p"),
    FIELD(ConstructionBlockPrice, "c"),
    FIELD(Time, "t"),
    FIELD(FinishTime, "f"),
    FIELD(TournamentUserPointsDiff, "g"))

/// Throws if the data of an object doesn't fit its type. For example, only a building must contain the data of a
/// building.
static void CheckParts(const SceneObject& object, const SceneObjectType& type) {
    const struct {
        const char* Kind;
        bool IsOfKind;
        bool HasPart;
    } parts[] = {
        {"building", type.IsBuilding(), object.IsBuilding()},
        {"troops", type.IsTroop(), object.IsTroops()},
        {"technology", type.IsTechnology(), object.IsTechnology()},
        {"drawing", type.DrawingInfo != nullptr, object.DrawingInfo != nullptr},
    };
    for (const auto& part : parts) {
        if (part.IsOfKind == part.HasPart) continue;
        const char* const message = part.IsOfKind ? "The object ({0}) contains no object information"
                                                  : "The object (not a {0}) contains redundant object information";
        throw ClientLogicException(ErrorCode::Generic_ObjectTypeMismatch, Format(message, part.Kind));
    }
    if (object.IsTroops() && object.TroopsInfo->Count < 1)
        throw ClientLogicException(ErrorCode::Generic_TroopsWrongCount,
                                   "Object troops information contains invalid count value");
}

/// Throws if the player can't buy the next level of the object now. Some levels also cost black market items, so this
/// throws too if the player doesn't have these items.
static void RequireBuyable(const UserReadGuard& user, const SceneObject& object, bool buyInstantly) {
    const auto type = object.Type();
    const bool isNew = object.Id < 0;
    // `Buyable` says whether the player can buy the next level of an object. The game keeps it up to date only for
    // objects that the player owns and for those that the shop shows. So for a new object, use the `Buyable` of the
    // shop's object of this type.
    const auto& buyable = (isNew ? *user.Buying().GetBuyingObject(type) : object).Buyable();
    auto status = buyable.Status;
    // Troops have no `StatusForInstantBuying`, which is computed only for buildings and technologies. Accept them here,
    // because BuyTroopsCmd::Validate() checks their price and the daily limit of instant purchases.
    if (buyInstantly) status = object.IsTroops() ? BuyableStatus::CanBeBought : buyable.StatusForInstantBuying;
    if (status != BuyableStatus::CanBeBought)
        throw ClientLogicException(ErrorCode::Shop_ObjectCannotBeBought,
                                   Format("Buy validation failed (error {0})", status));
    if (!user.BlackMarket().HasPackItems(ShopWrapper::GetBlackMarketPacksPrice(*type, object.Level() + 1)))
        throw ClientLogicException(ErrorCode::Shop_NotEnoughItems, "Not enough construction items");
}

/// Creates the command that buys an object or its next level. If `instantBuy` is true, the player pays gold and gets
/// the level at once. The request contains a copy of the object, so later changes to the object don't change the
/// request.
BuyCmd::BuyCmd(const UserRef<SceneObject>& object, bool instantBuy, FirebaseItemCategory category)
    : UserEditCmd("Buy", New<BuyInput>(object.Get(AppModel::ReadUser()), instantBuy)),
      _object(object.Get(AppModel::ReadUser())),
      _payment(category) {
    EventCategory = vantrel::EventCategory::Shop;
}

/// Returns a text that identifies the purchase. Two taps with an equal text count as one purchase. So the text contains
/// no values that can change between the taps, such as the work in progress or the missing resources.
String BuyCmd::Subject() const {
    const auto& input = *Request()->Value;
    const auto& object = *input.SceneObject;
    const auto& troops = object.TroopsInfo;
    return Format("{0} {1} {2} {3} {4} {5} {6}", object.TypeId, object.Id, object.Level(),
                  object.GraphicsInfo ? object.GraphicsInfo->SlotId : 0, troops ? troops->Count : 0,
                  troops ? troops->AdditionalQueueIndex.value_or(0) : 0, input.BuyInstantly);
}

/// Checks if the player can buy this object, for example a building or troops, or its next level. The derived commands
/// check the price.
void BuyCmd::Validate(const UserReadGuard& user, const Ref<BuyInput>& input) {
    const auto& object = *_object;
    const auto type = object.Type();
    if (!type) throw ClientLogicException(ErrorCode::Generic_ObjectTypeMismatch, "Type not founde");
    CheckParts(object, *type);
    if (input->BuyInstantly && !BuyingWrapper::IsSoldAtOnce(object))
        throw ClientLogicException("Instant buying is not available");
    const ClientLogicException invalid(ErrorCode::Generic_ObjectsDataMismatch, "Invalid object data");
    if (object.GraphicsInfo && object.GraphicsInfo->IsHidden) throw invalid;
    if (!type->SaleableInfo)
        throw ClientLogicException(ErrorCode::Shop_ObjectCannotBeBought, "Object cannot be bought");
    // The request contains a copy of the object from the time of the tap. If the level has changed since then, an
    // earlier tap has already bought this level.
    if (object.InProgress() || input->SceneObject->Level() != object.Level()) throw invalid;
    const bool isNew = object.Id < 0;
    // A negative id means that the player doesn't own the object yet. So a building or troops with such an id must be
    // at level 0. Technologies are exempt, because they are identified by their type and not by their id.
    if (isNew && !object.IsTechnology() && object.Level() > 0) throw invalid;
    // A broken building must be repaired before it can be upgraded.
    if (object.IsBuilding() && type->BuildingInfo->CanBeBroken && object.BuildingInfo->Broken) throw invalid;
    RequireBuyable(user, object, input->BuyInstantly);
}

void BuyCmd::PreEdit(UserEditGuard& user, const Ref<BuyInput>&) {
    const auto packs = ShopWrapper::GetBlackMarketPacksPrice(*_object->Type(), _object->Level() + 1);
    user.BlackMarket().TryRemovePackItems(packs);
    AddUndo([packs](UserEditGuard& user) { user.BlackMarket().AddPackItems(packs); });
    AddUndo(_payment.Pay(user));
}

void BuyCmd::Edit(UserEditGuard& user, const Ref<BuyInput>&, const Ref<BuyOutput>& output) {
    _payment.Settle(user, output->Price);
    user.GlobalEvents().ApplyTournamentStatistics(output->TournamentUserPointsDiff);
}

void BuyCmd::Finish(UserEditGuard&, const Ref<BuyInput>&, const Ref<BuyOutput>&) { _payment.Report(); }

void BuyCmd::Start(UserEditGuard& user, bool instantly, int32_t buildingsCount) {
    AddUndo(Keep(*_object->ConstructionInfo));
    user.ConstructionData()->SetConstructionPeriod(*_object, user.Normalization().Time(), instantly, buildingsCount);
    _object->ConstructionInfo->Constructible().OnConstructionStarted.Enqueue();
}

/// Also sets the object's id.
void BuyCmd::OnStarted(UserEditGuard& user, const BuyInput& input, const BuyOutput& output) {
    _object->Id = output.Id;
    auto& construction = *_object->ConstructionInfo;
    construction.ConstructionStartTime = output.Time;
    construction.ConstructionFinishTime = output.FinishTime;
    construction.InstantFinish = input.BuyInstantly;
    ConstructionSteps::UpdateBuying(user);
}

BuildingCmd::BuildingCmd(const UserRef<SceneObject>& building, bool instantBuy)
    : BuyCmd(building, instantBuy, FirebaseItemCategory::BuildingUpgrade) {}

/// Throws if the player can't buy the building or its next level, or doesn't have enough resources or construction
/// blocks.
void BuildingCmd::Validate(const UserReadGuard& user, const Ref<BuyInput>& input) {
    BuyCmd::Validate(user, input);
    const auto& type = *_object->Type();
    const int32_t nextLevel = _object->NextLevel();
    // The player's first robot and first gun turret are cheaper, but not if they are finished at once.
    const auto price = input->BuyInstantly ? user.Shop().GetInstantPrice(type, nextLevel)
                                           : user.Shop().GetPriceWithDiscount(type, nextLevel);
    _payment.Require(user, price, "not enought money");
    // A level of the logistics centre also costs construction blocks. The price is 0 for other buildings.
    _constructionBlockPrice = ShopWrapper::GetConstructionBlockPrice(type, nextLevel);
    if (user.Invitation().ConstructionBlocks() < _constructionBlockPrice)
        throw ClientLogicException(ErrorCode::Shop_NotEnoughConstructionBlocks, "Not enough construction blocks");
}

/// Takes the payment, places the building if it is new, and starts the work before the server has answered.
void BuildingCmd::PreEdit(UserEditGuard& user, const Ref<BuyInput>& input) {
    // Undo steps run in reverse order. Add this step first, so that it runs last and uses the restored state.
    AddUndo(&ConstructionSteps::UpdateBuying);
    BuyCmd::PreEdit(user, input);
    ConstructionSteps::AddConstructionBlocks(user, -_constructionBlockPrice);
    AddUndo([count = _constructionBlockPrice](UserEditGuard& user) {
        ConstructionSteps::AddConstructionBlocks(user, count);
    });

    // Count the buildings before the new one is placed. The construction time depends on this number, because work on
    // banks takes longer if the player already has two of them. The same rule holds for warehouses.
    const int32_t buildingsCount = user.Sector().GetBuildingsCount(_object->TypeId, /*minLevel=*/0);
    const bool isNew = _object->Id < 0;
    if (isNew) {
        user.Sector().PlaceObject(_object);
        AddUndo([object = _object](UserEditGuard& user) { user.Sector().RemoveSceneObject(object); });
    }
    Start(user, input->BuyInstantly, buildingsCount);
    user.Sector().OnBuildingUpgradeStarted.Enqueue(_object);

    // The player can buy one robot of the type `DiscountRobotId` at a lower price. This purchase uses up the discount.
    if (_object->TypeId == StaticData::Current()->DiscountRobotId)
        AddUndo(Change(*user.ConstructionData(), &ConstructionData::BuildRobotWithDiscount, false));
    ConstructionSteps::UpdateBuying(user);
}

void BuildingCmd::Edit(UserEditGuard& user, const Ref<BuyInput>& input, const Ref<BuyOutput>& output) {
    BuyCmd::Edit(user, input, output);
    ConstructionSteps::AddConstructionBlocks(user, _constructionBlockPrice - output->ConstructionBlockPrice);
    _object->GraphicsInfo->ShowCompleted = false;
    OnStarted(user, *input, *output);
}

BuyBuildingCmd::BuyBuildingCmd(const Ref<const SceneObjectType>& type, int32_t slotId, bool instantBuy, bool isMirrored,
                               SceneLayer layer)
    : BuildingCmd(
          UserRef(AppModel::ReadUser(), SceneObjectFactory::MakeBuyingBuilding(type, slotId, isMirrored, layer)),
          instantBuy) {}

BuyTechnologyCmd::BuyTechnologyCmd(const UserRef<SceneObject>& sceneObjectRef, bool instantBuy)
    : BuyCmd(sceneObjectRef, instantBuy, FirebaseItemCategory::BuyTech) {
    if (!_object->IsTechnology()) throw ArgumentException("!IsTechnology");
}

/// Checks if the player can research the next level of the technology, and has enough resources. The first level of
/// some technologies also requires a drawing. The player must have collected all parts of this drawing.
void BuyTechnologyCmd::Validate(const UserReadGuard& user, const Ref<BuyInput>& input) {
    BuyCmd::Validate(user, input);
    const auto& type = *_object->Type();
    const int32_t nextLevel = _object->Level() + 1;
    const auto price = input->BuyInstantly ? user.Shop().GetInstantPrice(type, nextLevel)
                                           : user.Shop().GetPrice(type, nextLevel, /*withDiscount=*/true);
    _payment.Require(user, price, "Not enought money");
    const auto drawingType = nextLevel == 1 ? user.Shop().GetRequiredDrawingType(type) : nullptr;
    if (!drawingType) return;
    _drawing = user.Drawings().GetDrawing(drawingType->Id);
    if (!_drawing) throw ClientLogicException(ErrorCode::Drawing_NotFound, "Could not find required drawing");
    if (!_drawing->DrawingInfo->IsCollected())
        throw ClientLogicException(ErrorCode::Drawing_NotCollected, "Drawing is not collected");
}

/// Takes the payment and starts the research before the server has answered. If the technology requires a drawing, this
/// uses up the drawing.
void BuyTechnologyCmd::PreEdit(UserEditGuard& user, const Ref<BuyInput>& input) {
    // Undo steps run in reverse order. Add this step first, so that it runs last and uses the restored state.
    AddUndo([object = _object](UserEditGuard& user) {
        ConstructionSteps::UpdateBuying(user);
        user.Technologies().OnChanged.Enqueue(object);
    });
    BuyCmd::PreEdit(user, input);
    // If the player has never researched this technology, add it to the player's technologies.
    if (_object->Level() == 0) {
        user.Technologies().Add(_object);
        AddUndo([object = _object](UserEditGuard& user) { user.Technologies().Remove(object); });
    }
    if (_drawing) {
        _drawing->DrawingInfo->Utilize();
        AddUndo([drawing = _drawing](UserEditGuard&) { drawing->DrawingInfo->UndoUtilize(); });
    }
    Start(user, input->BuyInstantly, /*buildingsCount=*/0);
    ConstructionSteps::UpdateBuying(user);
    user.Technologies().OnChanged.Enqueue(_object);
}

void BuyTechnologyCmd::Edit(UserEditGuard& user, const Ref<BuyInput>& input, const Ref<BuyOutput>& output) {
    BuyCmd::Edit(user, input, output);
    OnStarted(user, *input, *output);
    // The event at the end of a research doesn't notify the player if the research was instant.
    if (input->BuyInstantly)
        user.Notifications().Enqueue(New<TechnologyResearchedNotification>(UserRef(user, _object)));
}

}
