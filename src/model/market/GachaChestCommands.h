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

/// Opens a chest, or all that the player has.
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

/// Finds out what was in the chests that expired.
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

/// The player has seen what was in a chest that expired, or in all.
class RemoveExpiredGachaChestCmd
    : public UserEditCmd<RemoveExpiredGachaChestCmd, RemoveExpiredGachaChestInput, Void> {
public:
    /// Without an id all.
    explicit RemoveExpiredGachaChestCmd(std::optional<int32_t> chestId = std::nullopt);

protected:
    void Validate(const UserReadGuard& user, const Ref<RemoveExpiredGachaChestInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<RemoveExpiredGachaChestInput>& input) override;
};

}
