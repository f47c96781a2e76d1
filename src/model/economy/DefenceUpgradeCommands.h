/*
 * Two commands that replace defensive buildings or a robot by a better type for the difference in
 * price. Validate() has to run first, because it works out the price and, for defensive buildings,
 * also fills the fields that PreEdit() uses. PreEdit() then changes the user's data before the
 * server answers and registers undo steps for a refusal. Edit() applies what remains after the
 * answer, and Finish() reports the payment.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"
#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"
#include "model/player/UserRef.h"

namespace vantrel {

class SceneObject;
class SceneObjectType;
enum class TechnologyTypeId : int32_t;

class UpgradeDefensiveObjectInput : public Object {
    VANTREL_OBJECT(UpgradeDefensiveObjectInput)
    List<int32_t> DefensiveObjectsIds;
    // Matters only if the next type is a wall, tower or gate of the fourth tier. Any value other
    // than the plain type selects the blue one.
    int32_t BuyTypeId = 0;
};

/// Replaces defensive buildings of one type by the next better type.
class UpgradeDefensiveObjectCmd : public UserEditCmd<UpgradeDefensiveObjectCmd, UpgradeDefensiveObjectInput, Void> {
    using Input = UpgradeDefensiveObjectInput;

public:
    /// For some walls, the next better type exists in two colours. `buyTypeId` then selects the colour.
    UpgradeDefensiveObjectCmd(const List<int64_t>& defensiveObjectsIds, int32_t buyTypeId);

protected:
    // The price difference for one building is multiplied by their number: 3 walls with a
    // difference of 100 cost 300. An empty list passes and costs nothing.
    void Validate(const UserReadGuard& user, const Ref<Input>& input) override;
    // Undo steps run in reverse order, so the old training times are restored last, after the
    // buildings have their old types again.
    void PreEdit(UserEditGuard& user, const Ref<Input>& input) override;
    void Edit(UserEditGuard& user, const Ref<Input>& input) override;
    void Finish(UserEditGuard& user, const Ref<Input>& input) override;

private:
    void Upgrade(UserEditGuard& user, const Ref<SceneObject>& building);

    Payment _payment;
    List<Ref<SceneObject>> _buildings = List<Ref<SceneObject>>::New();
    // Set by Validate(). It stays null for an empty list, but then PreEdit() has no building to
    // upgrade and doesn't read it.
    Ref<const SceneObjectType> _newType;
};

class UpgradeRobotInput : public Object {
    VANTREL_OBJECT(UpgradeRobotInput)
    int64_t UpgradingRobotId = 0;
    // Must come later in the configured upgrade list than the current type, but can skip entries:
    // index 1 to index 3 is valid.
    int32_t NewRobotTypeId = 0;
};

// Without an UpgradedRobot, Edit() leaves the robot as PreEdit() has changed it.
class UpgradeRobotOutput : public Object {
    VANTREL_OBJECT(UpgradeRobotOutput)
    Ref<SceneObject> UpgradedRobot;
    Ref<Resources> Price;
};

/// Replaces a robot at its highest level by a better type of robot.
class UpgradeRobotCmd : public UserEditCmd<UpgradeRobotCmd, UpgradeRobotInput, UpgradeRobotOutput> {
public:
    UpgradeRobotCmd(const UserRef<SceneObject>& robot, int32_t newRobotType);

protected:
    void Validate(const UserReadGuard& user, const Ref<UpgradeRobotInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<UpgradeRobotInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<UpgradeRobotInput>& input, const Ref<UpgradeRobotOutput>& output) override;
    void Finish(UserEditGuard& user, const Ref<UpgradeRobotInput>& input,
                const Ref<UpgradeRobotOutput>& output) override;

private:
    const Ref<SceneObject> _robot;
    Payment _payment;
};

}
