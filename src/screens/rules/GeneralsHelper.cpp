/*
 * Leads the player from a chosen monster to the form for picking a general, and decides which
 * generals may take part in an order. An attack passes three gates in turn: enough energy, a
 * monster that still exists, and at least one available general. Failing the first opens a popup
 * whose callback resumes at the second, and failing the last opens an alert that can lead to the
 * generals centre.
 */
#include "screens/rules/GeneralsHelper.h"

#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/config/StaticMonsterData.h"
#include "model/heroes/GeneralTypeInfo.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserMonstersData.h"
#include "model/map/Unit.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/GeneralsStates.h"
#include "screens/forms/TroopsStates.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

void GeneralsHelper::SendGeneralOnMonster(int64_t monsterId, bool fromGlobalMap) {
    using enum TroopsOrderId;
    // Energy equal to the hit price is enough.
    if (AppModel::ReadUserOrUseCurrent().Generals().Monsters().EnergyPoints() >= StaticData::Current()->MonsterData->MonsterHitPrice)
        return SelectGeneral(monsterId, GeneralMonsterAttack, fromGlobalMap);
    AppViewModel::Popups()->Open(PopupType::RefreshGeneralEnergyPopup, New<RefreshGeneralEnergyState>(
        [monsterId] { SelectGeneral(monsterId, GeneralMonsterAttack, false); }, fromGlobalMap));
}

// The energy popup may call this long after the monster was chosen, so the monster is looked up
// afresh and a vanished one ends the flow silently. Energy is not tested again here.
void GeneralsHelper::SelectGeneral(int64_t monsterId, TroopsOrderId order, bool fromGlobalMap) {
    {
        const auto user = AppModel::ReadUserOrUseCurrent();
        if (!user.Generals().Monsters().Get(monsterId)) return;
        // For GeneralMonsterAttack each general counts as available, so this list is empty only
        // when the player has none; the -1 and false then have no effect.
        if (GetAvailableGenerals(user, -1, order, false).IsNullOrEmpty())
            return OpenGeneralsIsEmptyAlert("control-sendGeneralOnMonster-selectGeneral-alert-noGenerals");
    }
    AppViewModel::Forms()->Open(FormType::SendGeneralSelectForm, New<SendGeneralSelectState>(monsterId, fromGlobalMap));
}

// Null means the player has no generals at all, while an empty list means that none of them
// qualifies. Callers that treat both alike should test with IsNullOrEmpty.
List<Ref<UserGeneralInfo>> GeneralsHelper::GetAvailableGenerals(const UserReadGuard& user, int32_t targetType, TroopsOrderId order,
                                                                bool checkJointAttack) {
    const auto all = user.Generals().GeneralsCollection();
    if (all.IsNullOrEmpty()) return nullptr;
    return all.Where([&](const auto& general) { return IsGeneralAvailable(user, *general, targetType, order, checkJointAttack); });
}

bool GeneralsHelper::IsGeneralAvailable(const UserReadGuard& user, const UserGeneralInfo& general, int32_t targetType, TroopsOrderId order,
                                        bool checkJointAttack) {
    // Must come first: a monster attack ignores both the general's current unit and its battle
    // usage.
    if (order == TroopsOrderId::GeneralMonsterAttack) return true;
    const auto unit = user.Units().Get().FirstOrDefault(UnitIs::WithGeneral(general.Id));
    // Only a unit in a cooperative attack rules its general out; being in another unit does not.
    if (unit && unit->CooperativeAttackId) return false;
    const auto& usage = StaticData::Current()->GeneralsData->GetType(static_cast<int32_t>(general.TypeId))->UsageInfo->BattleUsage;
    if (!usage) return false;
    // A target type of -1 stands for no particular target. It skips the order and joint attack
    // checks too, so a general with any battle usage passes even when checkJointAttack is set.
    if (targetType == -1) return true;
    return usage->ValidTargets.Contains(targetType) && usage->ValidOrders.Contains(static_cast<int32_t>(order)) &&
           (!checkJointAttack || usage->CanParticipateCooperativeAttack);
}

void GeneralsHelper::OpenGeneralsIsEmptyAlert(const char* messageKey) {
    const auto texts = Localizer::Instance();
    AppViewModel::Dialogs()->OpenMessageBox(
        texts->Localize(messageKey), DialogResult::Ok | DialogResult::Yes,
        [](DialogResult answer) {
            // Only Yes leads to the scrolls; any other answer just ends the dialog.
            if (answer == DialogResult::Yes)
                AppViewModel::Forms()->Open(FormType::GeneralsCenterForm, New<GeneralsCenterState>(GeneralCenterCategory::Scrolls));
        },
        texts->Localize("popups-generalsCollectionInfo-toScrolls"));
}

}
