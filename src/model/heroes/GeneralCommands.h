#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "base/List.h"
#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"

namespace vantrel {

class UserGeneralInfo;
enum class BlackMarketItemId : int32_t;

class ActivateGeneralInput : public Object {
    VANTREL_OBJECT(ActivateGeneralInput)
    std::optional<int64_t> GeneralToActivate;
    std::optional<int64_t> GeneralToDeactivate;
};

/// Activates a general in the base, deactivates one, or replaces one by another.
class ActivateGeneralCmd : public UserEditCmd<ActivateGeneralCmd, ActivateGeneralInput, Void> {
public:
    ActivateGeneralCmd(std::optional<int64_t> generalToActivate, std::optional<int64_t> generalToDeactivate);

protected:
    void Validate(const UserReadGuard& user, const Ref<ActivateGeneralInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<ActivateGeneralInput>& input) override;
    void Finish(UserEditGuard& user, const Ref<ActivateGeneralInput>& input) override;
};

/// Raises the number of generals that the player can own. The player pays for this.
class BuyNextSlotsCmd : public UserEditCmd<BuyNextSlotsCmd, Void, Void> {
public:
    BuyNextSlotsCmd() : UserEditCmd("BuyNextSlots") {}

protected:
    void Validate(const UserReadGuard& user) override;
    void PreEdit(UserEditGuard& user) override;

private:
    Payment _payment;
};

class FeedGeneralInput : public Object {
    VANTREL_OBJECT(FeedGeneralInput)
    int64_t PredatorId = 0;
    List<int64_t> Victims;
};

/// Gives experience to a general. Other generals are used up for it.
class FeedGeneralCmd : public UserEditCmd<FeedGeneralCmd, FeedGeneralInput, Void> {
public:
    FeedGeneralCmd(int64_t predatorId, const List<int64_t>& victims);

protected:
    void Validate(const UserReadGuard& user, const Ref<FeedGeneralInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<FeedGeneralInput>& input) override;
    void Finish(UserEditGuard& user, const Ref<FeedGeneralInput>& input) override;

private:
    Payment _payment;
};

/// Gives one more star to a general who has reached the maximum level. This uses up other generals with as many stars.
/// For example, a general with 3 stars needs 3 other generals with 3 stars.
class RaiseGeneralRankCmd : public UserEditCmd<RaiseGeneralRankCmd, FeedGeneralInput, Void> {
public:
    RaiseGeneralRankCmd(int64_t predatorId, const List<int64_t>& victims);

protected:
    void Validate(const UserReadGuard& user, const Ref<FeedGeneralInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<FeedGeneralInput>& input) override;
};

class AwakenGeneralInput : public Object {
    VANTREL_OBJECT(AwakenGeneralInput)
    int64_t PredatorId = 0;
    int64_t VictimId = 0;
};

/// Awakens a general, which makes the general's skills stronger. The first awakening also raises the general's maximum
/// level. Each awakening uses up another general of the same type and rarity.
class AwakenGeneralCmd : public UserEditCmd<AwakenGeneralCmd, AwakenGeneralInput, Void> {
public:
    AwakenGeneralCmd(int64_t predatorId, int64_t victimId);

protected:
    void Validate(const UserReadGuard& user, const Ref<AwakenGeneralInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<AwakenGeneralInput>& input) override;
};

class ImproveGeneralSkillInput : public Object {
    VANTREL_OBJECT(ImproveGeneralSkillInput)
    int64_t GeneralId = 0;
    BlackMarketItemId ItemId{};
};

class ImproveGeneralSkillOutput : public Object {
    VANTREL_OBJECT(ImproveGeneralSkillOutput)
    Dictionary<int32_t, int32_t> SkillLevels;
};

/// Uses a black market item to improve one of a general's skills. The server chooses the skill.
class ImproveGeneralSkillCmd
    : public UserEditCmd<ImproveGeneralSkillCmd, ImproveGeneralSkillInput, ImproveGeneralSkillOutput> {
public:
    ImproveGeneralSkillCmd(int64_t generalId, BlackMarketItemId itemId);

protected:
    void Validate(const UserReadGuard& user, const Ref<ImproveGeneralSkillInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<ImproveGeneralSkillInput>& input,
              const Ref<ImproveGeneralSkillOutput>& output) override;
};

}
