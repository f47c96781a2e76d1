#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "model/market/BlackMarketCommands.h"

namespace vantrel {

class OpenGachaChestInput : public Object {
    VANTREL_OBJECT(OpenGachaChestInput)
    Ref<UserBmiData> BmiData;
    std::optional<bool> OpenAll;
};

/// Opens one chest, or all chests of the player.
class OpenGachaChestCmd : public UserEditCmd<OpenGachaChestCmd, OpenGachaChestInput, ActivateBlackMarketItemOutput> {
public:
    OpenGachaChestCmd(int32_t typeId, std::optional<DateTime> expiryDate);
    OpenGachaChestCmd();

protected:
    using Input = Ref<OpenGachaChestInput>;
    void Validate(const UserReadGuard& user, const Input& input) override;
    void PreEdit(UserEditGuard& user, const Input& input) override;
    void Edit(UserEditGuard& user, const Input& input, const Ref<ActivateBlackMarketItemOutput>& output) override;
};

class OpenExpiredGachaChestsOutput : public Object {
    VANTREL_OBJECT(OpenExpiredGachaChestsOutput)
    List<Ref<GachaChestItem>> ExpiredGcItems;
    List<Ref<UserBmiData>> RemovedBmItems;
};

/// Opens the player's expired chests to find out what they contained. The player doesn't get the content.
class OpenExpiredGachaChestsCmd : public UserEditCmd<OpenExpiredGachaChestsCmd, Void, OpenExpiredGachaChestsOutput> {
public:
    OpenExpiredGachaChestsCmd() : UserEditCmd("GachaChest.OpenExpiredItems") {}

protected:
    void PreEdit(UserEditGuard& user) override;
    void Edit(UserEditGuard& user, const Ref<OpenExpiredGachaChestsOutput>& output) override;

private:
    List<Ref<UserBmiData>> _removed;
};

class RemoveExpiredGachaChestInput : public Object {
    VANTREL_OBJECT(RemoveExpiredGachaChestInput)
    std::optional<int32_t> ChestId;
    std::optional<bool> RemoveAll;
};

/// Removes an expired chest after the player has seen its content. Can also remove all expired chests.
class RemoveExpiredGachaChestCmd
    : public UserEditCmd<RemoveExpiredGachaChestCmd, RemoveExpiredGachaChestInput, Void> {
public:
    /// Removes the expired chest with this id, or all expired chests if `chestId` is empty.
    explicit RemoveExpiredGachaChestCmd(std::optional<int32_t> chestId = std::nullopt);

protected:
    void Validate(const UserReadGuard& user, const Ref<RemoveExpiredGachaChestInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<RemoveExpiredGachaChestInput>& input) override;
};

}
