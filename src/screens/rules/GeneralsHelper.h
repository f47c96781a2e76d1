#pragma once

#include "model/map/TroopsOrderId.h"
#include "base/List.h"

namespace vantrel {

class UserGeneralInfo;
class UserReadGuard;

class GeneralsHelper {
public:
    /// Lets the player choose one for the fight, or restore their energy first.
    static void SendGeneralOnMonster(int64_t monsterId, bool fromGlobalMap);

    /// Those who can go. Absent when the player has none at all.
    static List<Ref<UserGeneralInfo>> GetAvailableGenerals(const UserReadGuard& user, int32_t targetType, TroopsOrderId order, bool checkJointAttack);
    static bool IsGeneralAvailable(const UserReadGuard& user, const UserGeneralInfo& general, int32_t targetType, TroopsOrderId order,
                                   bool checkJointAttack);
    /// Tells the player so, and the way to get some.
    static void OpenGeneralsIsEmptyAlert(const char* messageKey);

private:
    static void SelectGeneral(int64_t monsterId, TroopsOrderId order, bool fromGlobalMap);
};

}
