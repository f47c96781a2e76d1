#include "model/economy/ConstructionCommands.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/ConstructionSteps.h"
#include "model/economy/DrawingPart.h"
#include "model/economy/DrawingWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/sector/SectorWrapper.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_TYPE(CancelBuyInput, Object,
    FIELD(TypeId, "t"),
    FIELD(ObjectId, "i"))

VANTREL_TYPE(CancelBuyOutput, Object,
    FIELD(Compensation, "r"),
    FIELD(ConstructionBlocks, "c"))

VANTREL_TYPE(RepairBuildingInput, Object,
    FIELD(BuildingId, "i"))

VANTREL_TYPE(RepairBuildingOutput, Object,
    FIELD(ConstructionStartTime, "s"),
    FIELD(ConstructionFinishTime, "f"))

/// Creates the command that cancels the construction or research of this object.
CancelBuyCmd::CancelBuyCmd(const UserRef<SceneObject>& sceneObjectRef)
    : UserEditCmd("CancelBuy", MakeInput<CancelBuyInput>([&](auto& input) {
                      const auto object = sceneObjectRef.Get(AppModel::ReadUser());
                      input.TypeId = object->TypeId;
                      input.ObjectId = object->Id;
                  })),
      _object(sceneObjectRef.Get(AppModel::ReadUser())) {
    EventCategory = vantrel::EventCategory::Shop;
}

String CancelBuyCmd::Subject() const { return Format("{0} {1}", _object->TypeId, _object->Id); }

/// Checks if the work can be cancelled. The player can only cancel buildings and technologies, and only in the first
/// minute.
void CancelBuyCmd::Validate(const UserReadGuard&, const Ref<CancelBuyInput>& input) {
    input->ObjectId = _object->Id;  // the id changes when the server has answered the purchase
    const auto type = _object->Type();
    if (!type) throw ClientLogicException(ErrorCode::Generic_ObjectTypeNotFound, "Object type not found");
    if (type->IsBuilding() && type->BuildingInfo->CancelIsNotAllowed)
        throw ClientLogicException(ErrorCode::Cancel_CancelIsNotAllowed, "Cancel is not allowed");
    if (!type->IsBuilding() && !type->IsTechnology())
        throw ClientLogicException(ErrorCode::Generic_ObjectTypeMismatch, "Invalid object type");
    if (!_object->InProgress())
        throw ClientLogicException(ErrorCode::Cancel_ObjectNotFoundOrNotConstructing,
                                   "Object not found or not constructing");
    if (!ShopWrapper::CanStillCancel(*_object))
        throw ClientLogicException(ErrorCode::Cancel_CancellationPeriodIsOver, "Cancellation period is over");
}

/// Stops the work and gives back most of the price before the server has answered.
void CancelBuyCmd::PreEdit(UserEditGuard& user, const Ref<CancelBuyInput>&) {
    // Undo steps run in reverse order. Add this step first, so that it runs last and uses the restored state.
    AddUndo(&ConstructionSteps::UpdateBuying);
    auto& construction = *_object->ConstructionInfo;
    AddUndo(Keep(construction));
    _compensation = user.Shop().GetCompensation(*_object);  // needs the start time, which Finish() clears
    construction.Finish();  // only clears the times of the work, and doesn't raise the level
    construction.Constructible().OnConstructionFinished.Enqueue();
    // If the first level was cancelled, the player doesn't own the object any more, so remove it.
    if (_object->Level() == 0) RemoveObject(user);
    if (_object->IsTechnology()) user.Technologies().OnChanged.Enqueue(_object);
    Compensate(user);
    ConstructionSteps::UpdateBuying(user);
}

/// Removes a building or technology whose first level was cancelled, because the player doesn't own it any more. If a
/// drawing was used up for the technology, the player gets all parts of the drawing back.
void CancelBuyCmd::RemoveObject(UserEditGuard& user) {
    if (_object->IsBuilding()) {
        user.Sector().RemoveSceneObject(_object);
        AddUndo([object = _object](UserEditGuard& user) { user.Sector().PlaceObject(object); });
        return;
    }
    user.Technologies().Remove(_object);
    AddUndo([object = _object](UserEditGuard& user) { user.Technologies().Add(object); });
    const auto drawing = StaticData::GetDrawingForTechnology(_object->TypeId);
    for (int32_t i = 0; drawing && i < drawing->DrawingInfo->PartsCount; ++i) {
        const auto part = New<DrawingPart>();
        part->TypeId = drawing->Id;
        part->Part = i;
        user.Drawings().AddDrawingPart(*part);
        AddUndo([part](UserEditGuard& user) { user.Drawings().RemoveDrawingPart(*part); });
    }
}

/// Gives back 80 percent of the normal price in resources. The player gets this amount even after paying less during a
/// discount event. The construction blocks and the black market items that the level has cost are given back
/// completely.
void CancelBuyCmd::Compensate(UserEditGuard& user) {
    const auto& type = *_object->Type();
    const int32_t cancelledLevel = _object->Level() + 1;
    _constructionBlockCompensation = ShopWrapper::GetConstructionBlockPrice(type, cancelledLevel);
    const auto packs = ShopWrapper::GetBlackMarketPacksPrice(type, cancelledLevel);
    user.Resources().Add(*_compensation);
    ConstructionSteps::AddConstructionBlocks(user, _constructionBlockCompensation);
    user.BlackMarket().AddPackItems(packs);
    AddUndo([packs, resources = _compensation, blocks = _constructionBlockCompensation](UserEditGuard& user) {
        user.Resources().Subtract(*resources);
        ConstructionSteps::AddConstructionBlocks(user, -blocks);
        user.BlackMarket().TryRemovePackItems(packs);
    });
}

void CancelBuyCmd::Edit(UserEditGuard& user, const Ref<CancelBuyInput>&, const Ref<CancelBuyOutput>& output) {
    if (output->Compensation) user.Resources().Add(*(output->Compensation - _compensation));
    ConstructionSteps::AddConstructionBlocks(user, output->ConstructionBlocks - _constructionBlockCompensation);
    user.Alliance().Help().ObjectBuyCancelled(_object->Key(), _object->TypeId, _object->Level());
}

void RequireBroken(const Ref<SceneObject>& building) {
    if (!building) throw ClientLogicException(ErrorCode::Generic_ObjectNotFound, "Building not found");
    if (!building->Type()->BuildingInfo->CanBeBroken || !building->BuildingInfo->Broken)
        throw ClientLogicException(ErrorCode::Sector_BuildingIsNotBroken, "Building is not broken");
}

UndoStep StartRepair(UserEditGuard& user, const List<Ref<SceneObject>>& buildings) {
    auto undo = List<UndoStep>::New();
    undo.Add(&ConstructionSteps::UpdateBuying);
    const DateTime now = AppModel::ServerTime().UtcNow();
    for (const auto& building : buildings) {
        const auto levelInfo = building->GetBuildingLevelInfo();
        if (!levelInfo || !levelInfo->RepairSeconds) continue;
        undo.Add(Keep(*building->ConstructionInfo));
        building->ConstructionInfo->ConstructionStartTime = now;
        building->ConstructionInfo->ConstructionFinishTime = now + TimeSpan(0, 0, *levelInfo->RepairSeconds);
    }
    ConstructionSteps::UpdateBuying(user);
    return [undo](UserEditGuard& user) { UndoAll(undo, user); };
}

void SetRepairTimes(const SceneObject& building, DateTime start, DateTime finish) {
    auto& construction = *building.ConstructionInfo;
    construction.ConstructionStartTime = start;
    construction.ConstructionFinishTime = finish;
    construction.Constructible().OnConstructionStarted.Enqueue();
}

RepairBuildingCmd::RepairBuildingCmd(const UserRef<SceneObject>& buildingRef)
    : UserEditCmd("RepairBuilding", New<RepairBuildingInput>()), _building(buildingRef.Get(AppModel::ReadUser())) {
    if (!_building->IsBuilding()) throw ArgumentException("!IsBuilding");
    Request()->Value->BuildingId = _building->Id;
    EventCategory = vantrel::EventCategory::Buildings;
}

void RepairBuildingCmd::Validate(const UserReadGuard&, const Ref<RepairBuildingInput>&) { RequireBroken(_building); }

void RepairBuildingCmd::PreEdit(UserEditGuard& user, const Ref<RepairBuildingInput>&) {
    AddUndo(StartRepair(user, {_building}));
}

void RepairBuildingCmd::Edit(UserEditGuard& user, const Ref<RepairBuildingInput>&,
                             const Ref<RepairBuildingOutput>& output) {
    SetRepairTimes(*_building, output->ConstructionStartTime, output->ConstructionFinishTime);
    ConstructionSteps::UpdateBuying(user);
}

}
