#pragma once

#include <cstdint>
#include <optional>

#include "base/Enum.h"
#include "model/commands/UserCmd.h"
#include "model/commands/UserEditCmd.h"
#include "model/messages/UserContactWrapper.h"

namespace vantrel {

class UserNote;

VANTREL_ENUM(RadarOrderTypeId, int32_t, Distance = 0, Level = 1)

class AddOrMoveContactInput : public Object {
    VANTREL_OBJECT(AddOrMoveContactInput)
    int64_t UserId = 0;
    UserContactGroupId GroupId{};

    AddOrMoveContactInput() = default;
    AddOrMoveContactInput(int64_t userId, UserContactGroupId group) noexcept : UserId(userId), GroupId(group) {}
};

/// Adds a contact, or moves it to another group. The caller checks first whether there is room.
class AddOrMoveContactCmd : public UserEditCmd<AddOrMoveContactCmd, AddOrMoveContactInput, Void> {
public:
    AddOrMoveContactCmd(ContactId id, UserContactGroupId group);

protected:
    void Validate(const UserReadGuard& user, const Ref<AddOrMoveContactInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<AddOrMoveContactInput>& input) override;
};

class RemoveContactInput : public Object {
    VANTREL_OBJECT(RemoveContactInput)
    int64_t UserId = 0;

    RemoveContactInput() = default;
    explicit RemoveContactInput(int64_t userId) noexcept : UserId(userId) {}
};

class RemoveContactCmd : public UserEditCmd<RemoveContactCmd, RemoveContactInput, Void> {
public:
    explicit RemoveContactCmd(ContactId id);

protected:
    void Validate(const UserReadGuard& user, const Ref<RemoveContactInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<RemoveContactInput>& input) override;
};

class UpdateContactInput : public Object {
    VANTREL_OBJECT(UpdateContactInput)
    int64_t UserId = 0;
    String Comment;

    UpdateContactInput() = default;
    UpdateContactInput(int64_t userId, const String& comment) noexcept : UserId(userId), Comment(comment) {}
};

class UpdateContactCmd : public UserEditCmd<UpdateContactCmd, UpdateContactInput, Void> {
public:
    UpdateContactCmd(ContactId id, const String& comment);

protected:
    void Validate(const UserReadGuard& user, const Ref<UpdateContactInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<UpdateContactInput>& input) override;
};

class BuyExtensionCellsInput : public Object {
    VANTREL_OBJECT(BuyExtensionCellsInput)
    int32_t BoostId = 0;  // an `ExtraFavoriteUsersBoostTypeId`

    BuyExtensionCellsInput() = default;
    explicit BuyExtensionCellsInput(int32_t boostId) noexcept : BoostId(boostId) {}
};

/// Raises the number of contacts that the player can have. The player pays for this.
class BuyExtensionCellsCmd : public UserEditCmd<BuyExtensionCellsCmd, BuyExtensionCellsInput, Void> {
public:
    explicit BuyExtensionCellsCmd(int32_t boostId);

protected:
    void Validate(const UserReadGuard& user, const Ref<BuyExtensionCellsInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<BuyExtensionCellsInput>& input) override;
    void Finish(UserEditGuard& user, const Ref<BuyExtensionCellsInput>& input) override;
};

/// Describes a search for players that could become contacts. The result contains only players with a level from
/// `MinLevel` to `MaxLevel`. It is loaded page by page, and `Count` is the size of a page.
class GetRadarUsersInput : public Object {
    VANTREL_OBJECT(GetRadarUsersInput)
    RadarOrderTypeId OrderTypeId{};
    int32_t MinLevel = 0;
    int32_t MaxLevel = 0;
    bool Desc = false;
    int32_t StartIndex = 0;
    int32_t Count = 0;
};

class GetRadarUsersOutput : public Object {
    VANTREL_OBJECT(GetRadarUsersOutput)
    List<Ref<UserNote>> UserNotes;
    std::optional<int32_t> LastIndex;  // index of the last player in the whole search result, from 0
};

class GetRadarUsersCmd : public UserCmd<GetRadarUsersCmd, GetRadarUsersInput, GetRadarUsersOutput> {
public:
    explicit GetRadarUsersCmd(const Ref<GetRadarUsersInput>& input) : UserCmd("GetRadarUsers", input) {}

protected:
    void OnOkFull(const Ref<GetRadarUsersOutput>& output) override;
    void OnOkPartial(const Ref<GetRadarUsersOutput>& output) override { OnOkFull(output); }
};

}
