/*
 * Warns the player before a gain of screws would overflow the command center's storage, and holds
 * back the caller's action until the player confirms. When the result is false, no box was opened
 * and `action` was not run, so going on is up to the caller.
 */
#include "screens/rules/ResourcesCapacityHelper.h"

#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

bool ResourcesCapacityHelper::CheckIfOutOfStockScrews(const UserReadGuard& user, double screws, Action<> action) {
    if (screws <= 0) return false;
    // With 900 in stock, 200 to come and a limit of 1000, 100 would be lost. An exact fit loses 0
    // and needs no warning.
    const double lost = user.ExternalBuildings().GetScrews() + screws - user.ExternalBuildings().GetCommandCenterScrewsLimit();
    if (lost <= 0) return false;
    const auto commandCenter = StaticData::GetObjectType(BuildingTypeId::BuildingIdCommandCenter);
    AppViewModel::Dialogs()->OpenMessageBox(
        Localizer::Instance()->Localize("popup-screws-outOfStorage", LocalizedText::TextOf(commandCenter->Name), lost),
        DialogResult::Ok | DialogResult::Cancel, [action = std::move(action)](DialogResult result) {
            if (result == DialogResult::Ok) action();
        });
    return true;
}

bool ResourcesCapacityHelper::CheckIfOutOfStockScrews(const UserReadGuard& user, const Ref<const UserPrize>& prize,
                                                      Action<> action) {
    // A missing amount counts as 0, which the other overload answers with false.
    return prize && CheckIfOutOfStockScrews(user, prize->ExternalBuildingScrews.value_or(0), std::move(action));
}

}
