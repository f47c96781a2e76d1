/*
 * Reads the player's invitations and calculates how many construction blocks the logistics centre
 * can still use. For this, it adds the blocks in hand to those already spent on the building's
 * levels and compares the sum with the price of all levels. The spent blocks are derived from the
 * building's level each time and not stored here.
 */
#include "model/messages/InvitationWrapper.h"

#include <algorithm>

#include "model/config/BuildingTypeId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/ShopWrapper.h"
#include "model/messages/UserInvitationData.h"
#include "model/player/SceneObject.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/sector/SectorWrapper.h"

namespace vantrel {

VANTREL_USER_PART(InvitationWrapper, InvitationData)

bool InvitationWrapper::HasData() const { return static_cast<bool>(GameData().InvitationData); }

const List<Ref<SocialInvitation>>& InvitationWrapper::AcceptedInvitations() const {
    return GameData().InvitationData->AcceptedInvitations;
}
const List<Ref<SocialInvitation>>& InvitationWrapper::ReachedLevelInvitations() const {
    return GameData().InvitationData->ReachedLevelInvitations;
}
const List<Ref<SocialInvitation>>& InvitationWrapper::SentInvitations() const {
    return GameData().InvitationData->SentInvitations;
}

int32_t InvitationWrapper::ConstructionBlocks() const {
    return HasData() ? GameData().InvitationData->ConstructionBlockCount : 0;
}

// Adds up the block prices of all levels: prices of 5, 10 and 20 give 35. Returns 0 if the static
// data doesn't contain the building.
int32_t InvitationWrapper::GetMaxConstructionBlocks() {
    const auto center = StaticData::GetObjectType(BuildingTypeId::BuildingIdLogisticsCenter);
    return center ? center->SaleableInfo->LevelInfos.Sum(&SaleableLevelInfo::ConstructionBlockPrice) : 0;
}

int32_t InvitationWrapper::GetAllConstructionBlocks() const {
    int32_t blocks = ConstructionBlocks();
    const auto center = Owner().Sector().GetBuildingByType(BuildingTypeId::BuildingIdLogisticsCenter);
    if (!center) return blocks;
    const auto type = center->Type();
    // The player pays for a level when its construction starts, so a level under construction counts too.
    const int32_t paidLevels = center->InProgress() ? center->Level() + 1 : center->Level();
    // With prices of 5, 10 and 20, a centre at level 1 that is being upgraded and 3 blocks in hand
    // give 3 + 5 + 10 = 18. Without a type, only the blocks in hand count.
    for (int32_t level = 1; type && level <= paidLevels; ++level)
        blocks += ShopWrapper::GetConstructionBlockPrice(*type, level);
    return blocks;
}

int32_t InvitationWrapper::GetLeftConstructionBlocks() const {
    // The player can have more blocks than the centre needs. With 40 of 35 blocks, the result is 0
    // and not -5.
    return std::max(0, GetMaxConstructionBlocks() - GetAllConstructionBlocks());
}

bool InvitationWrapper::CanUseMoreConstructionBlocks() const {
    const int32_t all = GetAllConstructionBlocks();
    // If the maximum is 0, this is false for every number of blocks.
    return all >= 0 && all < GetMaxConstructionBlocks();
}

void InvitationWrapper::SetConstructionBlocks(int32_t count) {
    // This must be a reference, so that a new object ends up in the player's state. After that,
    // `HasData` returns true.
    auto& data = GameData().InvitationData;
    if (!data) data = New<UserInvitationData>();
    data->ConstructionBlockCount = count;
}

}
