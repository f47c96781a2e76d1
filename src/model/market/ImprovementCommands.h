/*
 * Four commands that buy lasting upgrades for the player. Validate looks up the offer or price and
 * keeps it in the command's members, and PreEdit uses these to take the payment and change the
 * player's data, adding an undo step for each change. PreEdit therefore relies on a Validate that
 * succeeded on the same object. Finish reports the payment.
 */
#pragma once

#include <cstdint>

#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"

namespace vantrel {

class CaravansCapacityBoostType;
class ExtraFavoriteUsersBoostType;
enum class CaravansCapacityBoostTypeId : int32_t;
enum class ExtraFavoriteUsersBoostTypeId : int32_t;

// Purchases of permanent improvements.

class BuyCaravansCapacityInput : public Object {
    VANTREL_OBJECT(BuyCaravansCapacityInput)
    CaravansCapacityBoostTypeId CaravansBoostId{};
};

class BuyCaravansCapacityBoostCmd : public UserEditCmd<BuyCaravansCapacityBoostCmd, BuyCaravansCapacityInput, Void> {
public:
    explicit BuyCaravansCapacityBoostCmd(CaravansCapacityBoostTypeId typeId);

protected:
    // Only a boost already at the limit is refused, so the last purchase can be cut short at full
    // price: with a limit of 50, a player at 45 who buys 10 ends at 50.
    void Validate(const UserReadGuard& user, const Ref<BuyCaravansCapacityInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<BuyCaravansCapacityInput>& input) override;
    void Finish(UserEditGuard& user, const Ref<BuyCaravansCapacityInput>& input) override;

private:
    // Null until Validate finds the offer; PreEdit reads its value without a check.
    Ref<const CaravansCapacityBoostType> _boost;
    Payment _payment;
};

class BuyExperienceOutput : public Object {
    VANTREL_OBJECT(BuyExperienceOutput)
    double GoldMoney = 0;
    int64_t Experience = 0;
};

/// Buys the experience that is missing for the player's next level, up to the maximum that can be bought. The server
/// decides whether the player can pay.
class BuyExperienceCmd : public UserEditCmd<BuyExperienceCmd, int32_t, BuyExperienceOutput> {
public:
    // Sends the player's current level plus one: at level 7 the input is 8, and Validate refuses
    // it once the player has reached 8.
    BuyExperienceCmd();

protected:
    void Validate(const UserReadGuard& user, const int32_t& level) override;
    void PreEdit(UserEditGuard& user, const int32_t& level) override;
    // Shows no notification, unlike the other purchases here, and ignores the amounts in the
    // answer.
    void Finish(UserEditGuard&, const int32_t&, const Ref<BuyExperienceOutput>&) override { _payment.Report(); }

private:
    // The smaller of the missing experience and the configured maximum: 500 missing with a maximum
    // of 300 gives 300. PreEdit also adds it as wisdom points.
    int64_t _experience = 0;
    Payment _payment;
};

class BuyExtraFavoriteUsersInput : public Object {
    VANTREL_OBJECT(BuyExtraFavoriteUsersInput)
    ExtraFavoriteUsersBoostTypeId BoostId{};
};

/// Raises the number of other players that the player can mark as favourites. The player pays for this.
class BuyExtraFavoriteUsersCmd : public UserEditCmd<BuyExtraFavoriteUsersCmd, BuyExtraFavoriteUsersInput, Void> {
public:
    explicit BuyExtraFavoriteUsersCmd(ExtraFavoriteUsersBoostTypeId typeId);

protected:
    void Validate(const UserReadGuard& user, const Ref<BuyExtraFavoriteUsersInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<BuyExtraFavoriteUsersInput>& input) override;
    void Finish(UserEditGuard& user, const Ref<BuyExtraFavoriteUsersInput>& input) override;

private:
    Ref<const ExtraFavoriteUsersBoostType> _boost;
    Payment _payment;
};

class BuySkillPointsCmd : public UserEditCmd<BuySkillPointsCmd, int32_t, Void> {
public:
    explicit BuySkillPointsCmd(int32_t count);

protected:
    // The price grows linearly: 3 points at 20 black crystals each cost 60.
    void Validate(const UserReadGuard& user, const int32_t& count) override;
    void PreEdit(UserEditGuard& user, const int32_t& count) override;
    void Finish(UserEditGuard& user, const int32_t& count) override;

private:
    Payment _payment;
};

}
