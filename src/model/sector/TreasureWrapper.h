#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class OpenedBoxInfo;
class Resources;
class UserTreasureData;
enum class ResourceTypeId : int32_t;

/// The boxes of money, titanite or uranium in the player's base and in the bases of friends.
class TreasureWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    static constexpr int32_t MaxBoxesPerFriend = 3;

    const UserEvent<> OnChanged{"TreasureWrapper.BoxesChanged"};

    bool HasData() const { return TreasureData() != nullptr; }
    /// Returns the data about the boxes, or null if there are none.
    const Ref<UserTreasureData>& TreasureData() const;
    // UserBoxesQuantity() and FriendsBoxesQuantity() return numbers of boxes: for example, 2 money means two boxes of
    // money. BoxesValues() returns the content of one box of each resource. All three return null if there are no
    // boxes.
    Ref<Resources> UserBoxesQuantity() const;
    Ref<Resources> FriendsBoxesQuantity() const;
    Ref<Resources> BoxesValues() const;
    int32_t GetOpenedBoxes(int64_t friendId) const;

    /// Returns the boxes that the player can open in the base of this user. For a friend's base, they are chosen at
    /// random, because the server only sends how many boxes are left in the bases of all friends together.
    List<Ref<Resources>> GetBoxes(int64_t userId) const;

    /// Gives the player the content of a box from `GetBoxes`. Returns false if there is no such box any more.
    bool TryOpenBox(int64_t userId, const Resources& box);

    // The client opens a box at once, and stores it until the next request reports it to the server. The following
    // functions handle the stored boxes.
    /// Removes and returns the boxes that the next request should send, or returns null if there are none.
    List<Ref<OpenedBoxInfo>> PurgeOpenedBoxes();
    /// Call this if the request with these boxes has failed. Closes the boxes, so the player loses their content again.
    void UndoPurgeOpenedBoxes(const List<Ref<OpenedBoxInfo>>& openedBoxes);
    /// Call this after the server has sent a new state of the player. Opens the stored boxes again, because the server
    /// doesn't know yet that the player has opened them.
    void ApplyOpenedBoxes();

private:
    /// Returns how many boxes of each resource are in the player's base, or in the bases of all friends together.
    Ref<Resources> QuantityAt(int64_t userId) const;
    /// Returns the content of one box of this resource.
    Ref<Resources> GetBox(ResourceTypeId typeId) const;
    /// Opens the box if `sign` is 1, and closes it again if `sign` is -1.
    void Open(const OpenedBoxInfo& opened, int32_t sign);

    List<Ref<OpenedBoxInfo>> _openedBoxes = List<Ref<OpenedBoxInfo>>::New();
    int64_t _lastBoxId = 0;  // the last id that was used in this session
};

}
