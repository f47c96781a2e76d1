#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class Resources;
class UserEditGuard;

VANTREL_ENUM(UserContactGroupId, int32_t, None = 0, Robbery = 1, Attack = 2, Acquaintance = 3, Interaction = 4)

VANTREL_ENUM(UserContactInteractionTypeId, int32_t, None = 0, IncomingAttack = 1, OutgoingAttack = 2,
             IncomingIntelligence = 3, OutgoingIntelligence = 4, SentReinforcements = 5, GotReinforcements = 6,
             SentResources = 7, GotResources = 8, FacebookFriend = 9)

/// A player or location in the player's contact list. A location has a negative id.
class UserContactItem : public Object {
    VANTREL_OBJECT(UserContactItem)
    int64_t UserId = 0;
    UserContactGroupId GroupId{};
    std::optional<DateTime> InteractionDate;
    UserContactInteractionTypeId InteractionTypeId{};
    // The resources that the player has found in the contact's base during the last attack or scouting.
    Ref<vantrel::Resources> Resources;
    UserContactInteractionTypeId ResourcesInteractionTypeId{};
    std::optional<DateTime> ResourcesTimeAddition;
    String Comment;
    // The results of the last battles with the contact. Elements with the same index in the three lists belong to the
    // same battle. `NextEditingHistoryIndex` is the index for the next battle. After the end of the lists, it starts
    // again at 0 and the oldest battles are overwritten.
    uint8_t NextEditingHistoryIndex = 0;
    List<std::optional<bool>> UserWon;
    List<int32_t> UserLosses;
    List<int32_t> OpponentUserLosses;
};

/// The latest interactions of one type, for example attacks, with players who aren't contacts. Elements with the same
/// index in the three lists form one entry. If the entry is free, its `UserId` is 0.
class UserContactInteractionData : public Object {
    VANTREL_OBJECT(UserContactInteractionData)
    List<int64_t> UserId;
    List<DateTime> InteractionDate;
    List<std::optional<bool>> UserWon;
};

class UserContactData : public Object {
    VANTREL_OBJECT(UserContactData)
    int32_t ExtensionCells = 0;
    List<Ref<UserContactItem>> Contacts;
    Dictionary<int32_t, Ref<UserContactInteractionData>> UserInteractions;  // by `UserContactInteractionTypeId`

    void Update(UserEditGuard& user, const Ref<UserContactData>& other);
};

}
