/*
 * Ties the refresh of joint attacks to the app's resume event, as an alliance edit that is skipped
 * while the model isn't active.
 */
#include "model/alliance/CooperativeAttackManager.h"

#include "core/ModelManager.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/alliance/EditAlliance.h"

namespace vantrel {

VANTREL_MANAGER(CooperativeAttack, CooperativeAttackManager, .OnResume = &CooperativeAttackManager::RefreshData)

void CooperativeAttackManager::RefreshData() {
    if (AppModel::IsActive()) EditAlliance([](UserEditGuard& user) { user.Alliance().CooperativeAttack().Refresh(); });
}

}
