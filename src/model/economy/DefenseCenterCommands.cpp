#include "model/economy/DefenseCenterCommands.h"

#include "base/Register.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/DefenseCenterWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserEditGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(BuyDefenseCenterTechInput, Object,
    FIELD(TechTypeId, "t"),
    FIELD(Level, "n"))

VANTREL_TYPE(BuyDefenseCenterTechOutput, Object,
    FIELD(Price, "p"),
    FIELD(TechSceneObject, "t"))

static int32_t GetTechnologyLevel(const UserReadGuard& user, int32_t techTypeId) {
    const auto technology = user.DefenseCenter().GetLearnedTechnology(techTypeId);
    return technology ? technology->Level() : 0;
}

/// Creates a command that buys a technology of the defence centre up to this level.
BuyDefenseCenterTechCmd::BuyDefenseCenterTechCmd(int32_t techTypeId, int32_t level)
    : UserEditCmd("BuyTech", MakeInput<Input>([&](auto& input) {
                      input.TechTypeId = techTypeId;
                      input.Level = level;
                  })),
      _payment(FirebaseItemCategory::BuyDefenceTech) {}

/// Checks if the player can buy a technology of the defence centre up to the requested level. The player can buy
/// several levels at once, and pays the price of each of them.
void BuyDefenseCenterTechCmd::Validate(const UserReadGuard& user, const Ref<Input>& input) {
    if (!Features()->DefenseCenter->Enabled)
        throw ClientLogicException(ErrorCode::Generic_FunctionalityIsDisabled, "DefenseCenter is Inactive");
    if (!user.Sector().HasActiveBuilding(BuildingTypeId::BuildingIdDefenseCenter))
        throw ClientLogicException(ErrorCode::Generic_ObjectNotFound, "DefenseCenter is not built");
    if (GetTechnologyLevel(user, input->TechTypeId) >= input->Level)
        throw ClientLogicException(ErrorCode::Shop_ObjectCannotBeBought, "The technology is learned already");
    const auto price = New<Resources>();
    const auto saleInfo = StaticData::GetObjectType(input->TechTypeId)->SaleableInfo;
    for (int32_t level = GetTechnologyLevel(user, input->TechTypeId) + 1; level <= input->Level; ++level)
        price->Add(*saleInfo->GetLevelInfo(level)->Price);
    _payment.Require(user, price, "Not enough resources");
}

/// Takes the payment and sets the new level before the server has answered. Adds the technology if the player doesn't
/// have it yet.
void BuyDefenseCenterTechCmd::PreEdit(UserEditGuard& user, const Ref<Input>& input) {
    AddUndo(_payment.Pay(user));
    const int32_t typeId = input->TechTypeId;
    const int32_t oldLevel = GetTechnologyLevel(user, typeId);
    const bool hasTechnology = oldLevel != 0;
    if (hasTechnology) {
        user.DefenseCenter().SetTechnologyLevel(typeId, input->Level);
        AddUndo([typeId, oldLevel](UserEditGuard& user) { user.DefenseCenter().SetTechnologyLevel(typeId, oldLevel); });
    } else {
        user.DefenseCenter().AddTechnology(typeId, input->Level);
        AddUndo([typeId](UserEditGuard& user) { user.DefenseCenter().RemoveTechnology(typeId); });
    }
}

void BuyDefenseCenterTechCmd::Edit(UserEditGuard& user, const Ref<Input>&, const Ref<Output>& output) {
    _payment.Settle(user, output->Price);
}

void BuyDefenseCenterTechCmd::Finish(UserEditGuard&, const Ref<Input>&, const Ref<Output>&) { _payment.Report(); }

}
