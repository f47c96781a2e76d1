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

/// Boxes of money, titanite or uranium that lie in the player's sector and in those of his friends.
class TreasureWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    static constexpr int32_t MaxBoxesPerFriend = 3;

    const UserEvent<> OnChanged{"TreasureWrapper.BoxesChanged"};

    bool HasData() const { return TreasureData() != nullptr; }
    /// Null where there are no boxes at all.
    const Ref<UserTreasureData>& TreasureData() const;
    // How many there are of each resource, and what one holds. Null without any.
    Ref<Resources> UserBoxesQuantity() const;
    Ref<Resources> FriendsBoxesQuantity() const;
    Ref<Resources> BoxesValues() const;
    /// How many the player has opened in each friend's sector.
    int32_t GetOpenedBoxes(int64_t friendId) const;

    /// What lies in the sector of a player, box by box. Which ones lie at a friend's is a matter of chance.
    List<Ref<Resources>> GetBoxes(int64_t userId) const;

protected:
    /// Of the player's own boxes, or of those of all friends.
    Ref<Resources> QuantityAt(int64_t userId) const;
    /// What one holds.
    Ref<Resources> GetBox(ResourceTypeId typeId) const;
};

class TreasureWrapper : public TreasureWrapperReadOnly {
public:
    using TreasureWrapperReadOnly::TreasureWrapperReadOnly;

    /// The player gets what is in a box of `GetBoxes`. False when there is none like it any more.
    bool TryOpenBox(int64_t userId, const Resources& box);

    // What the server hasn't been told yet: taken out for a request, taken back when that failed, and laid over a state
    // that just came. Absent when that is nothing.
    List<Ref<OpenedBoxInfo>> PurgeOpenedBoxes();
    void UndoPurgeOpenedBoxes(const List<Ref<OpenedBoxInfo>>& openedBoxes);
    void ApplyOpenedBoxes();

private:
    /// `sign` -1: it is closed again.
    void Open(const OpenedBoxInfo& opened, int32_t sign);

    List<Ref<OpenedBoxInfo>> _openedBoxes = List<Ref<OpenedBoxInfo>>::New();
    int64_t _lastBoxId = 0;  // given in this session
};

}
