/*
 * Declares the request that turns a robot into a stronger type in place, keeping its id.
 * Validate() checks the robot and the price difference, PreEdit() changes the robot and pays
 * before the server answers, and Edit() then applies the robot and price that the server has sent.
 */
#pragma once

#include <cstdint>

#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"
#include "model/player/UserRef.h"

namespace vantrel {

class SceneObject;

class UpgradeRobotInput : public Object {
    VANTREL_OBJECT(UpgradeRobotInput)
    int64_t UpgradingRobotId = 0;
    // Must come later in RobotUpgradeList than the robot's present type, or Validate() throws.
    int32_t NewRobotTypeId = 0;
};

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
