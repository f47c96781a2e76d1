#include "model/sector/TreasureWrapper.h"

#include <algorithm>

#include "base/Number.h"
#include "core/AppModel.h"
#include "model/commands/RequestField.h"
#include "model/commands/RequestResponseManager.h"
#include "model/player/Resources.h"
#include "model/player/User.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserStatsData.h"
#include "model/sector/OpenedBoxInfo.h"
#include "model/sector/UserTreasureData.h"
#include "system/Random.h"
#include "system/System.h"

namespace vantrel {

VANTREL_USER_PART(TreasureWrapper, UserTreasureData, "bd")

const Ref<UserTreasureData>& TreasureWrapper::TreasureData() const { return GameData().Get<UserTreasureData>(); }
Ref<Resources> TreasureWrapper::UserBoxesQuantity() const {
    return HasData() ? TreasureData()->UserBoxesQuantity : nullptr;
}
Ref<Resources> TreasureWrapper::FriendsBoxesQuantity() const {
    return HasData() ? TreasureData()->FriendsBoxesQuantity : nullptr;
}
Ref<Resources> TreasureWrapper::BoxesValues() const { return HasData() ? TreasureData()->BoxesValues : nullptr; }

int32_t TreasureWrapper::GetOpenedBoxes(int64_t friendId) const {
    return HasData() && TreasureData()->BoxesByUsers ? TreasureData()->BoxesByUsers.GetValueOrDefault(friendId) : 0;
}

Ref<Resources> TreasureWrapper::QuantityAt(int64_t userId) const {
    return userId == User().Id ? UserBoxesQuantity() : FriendsBoxesQuantity();
}

Ref<Resources> TreasureWrapper::GetBox(ResourceTypeId typeId) const {
    return Resources::FromType(typeId, BoxesValues() ? BoxesValues()->FromType(typeId) : 0);
}

/// In their own base, players can open all boxes. In the base of a friend, they can open up to `MaxBoxesPerFriend`.
List<Ref<Resources>> TreasureWrapper::GetBoxes(int64_t userId) const {
    auto boxes = List<Ref<Resources>>::New();
    const auto quantity = QuantityAt(userId);
    if (!quantity) return boxes;
    for (const auto typeId : {ResourceTypeId::Money, ResourceTypeId::Titanite, ResourceTypeId::Uranium})
        for (int32_t remainingCount = ToInt32(quantity->FromType(typeId)); remainingCount > 0; --remainingCount)
            boxes.Add(GetBox(typeId));
    const bool isAtHome = userId == User().Id;
    if (isAtHome) return boxes;
    auto chosenBoxes = List<Ref<Resources>>::New();
    for (int32_t remainingCount = MaxBoxesPerFriend - GetOpenedBoxes(userId); remainingCount > 0 && boxes.Count() > 0;
         --remainingCount) {
        const int32_t index = System::Random().Next(boxes.Count());
        chosenBoxes.Add(boxes[index]);
        boxes.RemoveAt(index);
    }
    return chosenBoxes;
}

// The values for the parameter `sign` of Open().
static constexpr int32_t OpenBox = 1, CloseBoxAgain = -1;

/// Opens a box if `sign` is 1, and undoes this if `sign` is -1. Opening removes the box from the base, adds its content
/// to the player's resources and counts the box in the statistics. `opened.Box` only says which resource is in the box.
/// For example, it is 1 uranium for each box of uranium. GetBox() returns the real content.
void TreasureWrapper::Open(const OpenedBoxInfo& opened, int32_t sign) {
    QuantityAt(opened.UserId)->Change(*opened.Box, -sign);
    if (opened.UserId != User().Id) {
        auto& byUsers = TreasureData()->BoxesByUsers;
        if (!byUsers) byUsers = Dictionary<int64_t, int32_t>::New();
        // The player can open only a few boxes in the base of each friend, so count them.
        int32_t* openedCount = sign == OpenBox ? &byUsers.GetOrAdd(opened.UserId) : byUsers.Find(opened.UserId);
        if (openedCount) *openedCount += sign;
    }
    GameData().Account->Resources->Change(*GetBox(opened.Box->GetResourceTypeId()), sign);
    if (const auto& stats = GameData().StatsData) {
        if (!stats->TreasuresCollected) stats->TreasuresCollected = New<Resources>();
        stats->TreasuresCollected->Change(*opened.Box, sign);
    }
    OnChanged.Enqueue();
}

/// Also stores the box, so that the next request reports it to the server.
bool TreasureWrapper::TryOpenBox(int64_t userId, const Resources& box) {
    if (box.IsEmpty()) return false;
    const auto quantity = QuantityAt(userId);
    const auto oneBox = Resources::FromType(box.GetResourceTypeId(), 1);
    if (!quantity || !quantity->CanSubtract(oneBox)) return false;
    const auto opened = New<OpenedBoxInfo>();
    // The server ignores ids that it has already received, so each box needs a higher id. `TreasureData` contains the
    // last id that the server has received. The client may have used higher ids since.
    _lastBoxId = std::max(_lastBoxId, TreasureData()->LastBoxId) + 1;
    opened->LastBoxId = _lastBoxId;
    opened->UserId = userId;
    opened->Box = oneBox;
    Open(*opened, OpenBox);
    _openedBoxes.Add(opened);
    return true;
}

List<Ref<OpenedBoxInfo>> TreasureWrapper::PurgeOpenedBoxes() {
    if (_openedBoxes.IsNullOrEmpty()) return nullptr;
    for (const auto& opened : _openedBoxes) opened->UserRefreshes = AppModel::ServerRequestResponse().UserRefreshes();
    return std::exchange(_openedBoxes, List<Ref<OpenedBoxInfo>>::New());
}

void TreasureWrapper::UndoPurgeOpenedBoxes(const List<Ref<OpenedBoxInfo>>& openedBoxes) {
    // UserRefreshes() counts how often the server has sent a new state of the player. If it has sent one since the
    // request was created, the boxes are already closed in the new state, so don't close them a second time.
    const int64_t refreshes = AppModel::ServerRequestResponse().UserRefreshes();
    for (const auto& opened : openedBoxes)
        if (opened->UserRefreshes == refreshes && QuantityAt(opened->UserId)) Open(*opened, CloseBoxAgain);
}

void TreasureWrapper::ApplyOpenedBoxes() {
    for (const auto& opened : _openedBoxes) {
        const auto quantity = QuantityAt(opened->UserId);
        if (quantity && quantity->CanSubtract(opened->Box)) Open(*opened, OpenBox);
    }
}

VANTREL_REQUEST_FIELD(OpenedBoxes,
    .Purge = [](UserEditGuard& user) { return user.Treasure().PurgeOpenedBoxes(); },
    .Undo = [](UserEditGuard& user, const List<Ref<OpenedBoxInfo>>& boxes) {
        user.Treasure().UndoPurgeOpenedBoxes(boxes);
    },
    // Called instead of `Undo` if the server has sent a new state of the player since the failed request was created.
    // The server has never opened the boxes, so they are closed in the new state, and there is nothing to undo.
    .UndoOnNewState = [](UserEditGuard&, const List<Ref<OpenedBoxInfo>>&) {},
    .Apply = [](UserEditGuard& user) { user.Treasure().ApplyOpenedBoxes(); })

}
