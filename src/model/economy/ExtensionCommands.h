#pragma once

#include <cstdint>
#include <optional>

#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"
#include "model/player/Resources.h"
#include "model/sector/SectorExtension.h"

namespace vantrel {

enum class BlackMarketItemId : int32_t;

class BuyConstructionWorkerOutput : public Object {
    VANTREL_OBJECT(BuyConstructionWorkerOutput)
    Ref<Resources> Price;
};

/// Buys one more permanent builder.
class BuyConstructionWorkerCmd : public UserEditCmd<BuyConstructionWorkerCmd, Void, BuyConstructionWorkerOutput> {
public:
    BuyConstructionWorkerCmd();

protected:
    void Validate(const UserReadGuard& user) override;
    void PreEdit(UserEditGuard& user) override;
    void Edit(UserEditGuard& user, const Ref<BuyConstructionWorkerOutput>& output) override;
    void Finish(UserEditGuard& user, const Ref<BuyConstructionWorkerOutput>& output) override;

private:
    Payment _payment;
};

/// Enlarges the base. The player pays with resources, or needs a number of friends.
class BuySectorExtensionCmd : public UserEditCmd<BuySectorExtensionCmd, SectorExtension, Resources> {
public:
    explicit BuySectorExtensionCmd(const Ref<const SectorExtension>& extension);

protected:
    void Validate(const UserReadGuard& user, const Ref<SectorExtension>& extension) override;
    void PreEdit(UserEditGuard& user, const Ref<SectorExtension>& extension) override;
    void Edit(UserEditGuard& user, const Ref<SectorExtension>& extension, const Ref<Resources>& charged) override;
    void Finish(UserEditGuard& user, const Ref<SectorExtension>& extension, const Ref<Resources>& charged) override;

private:
    Payment _payment;
};

/// Buys a pack of slots for buildings. Each pack costs more than the previous one.
class BuySlotExtensionCmd : public UserEditCmd<BuySlotExtensionCmd, SectorSlotExtension, Resources> {
public:
    explicit BuySlotExtensionCmd(const Ref<const SectorSlotExtension>& slotExtension);

protected:
    void Validate(const UserReadGuard& user, const Ref<SectorSlotExtension>& pack) override;
    void PreEdit(UserEditGuard& user, const Ref<SectorSlotExtension>& pack) override;
    void Edit(UserEditGuard& user, const Ref<SectorSlotExtension>& pack, const Ref<Resources>& charged) override;
    void Finish(UserEditGuard& user, const Ref<SectorSlotExtension>& pack, const Ref<Resources>& charged) override;

private:
    Payment _payment;
};

class ActivateCompletePeriodicQuestItemInput : public Object {
    VANTREL_OBJECT(ActivateCompletePeriodicQuestItemInput)
    BlackMarketItemId TypeId{};
    std::optional<int32_t> QuestId;
};

/// Uses an item to complete an active daily or weekly quest.
class ActivateCompletePeriodicQuestItemCmd
    : public UserEditCmd<ActivateCompletePeriodicQuestItemCmd, ActivateCompletePeriodicQuestItemInput, Void> {
    using Input = ActivateCompletePeriodicQuestItemInput;

public:
    ActivateCompletePeriodicQuestItemCmd(BlackMarketItemId typeId, std::optional<int32_t> questId);

protected:
    void Validate(const UserReadGuard& user, const Ref<Input>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<Input>& input) override;
};

}
