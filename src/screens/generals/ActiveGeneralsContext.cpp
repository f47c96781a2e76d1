#include "screens/generals/ActiveGeneralsContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/heroes/GeneralTypeInfo.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/player/UserReadGuard.h"
#include "screens/forms/FeatureStates.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(ActiveGeneralsContext, RefreshableContext,
    FIELD(ActiveGenerals), FIELD(IsGeneralEnabled), FIELD(CanActivateGeneral), METHOD(OnActivateGeneralClick))

static void OpenPageOfActiveGenerals() {
    AppViewModel::Forms()->Open(New<GeneralsCenterState>(GeneralCenterCategory::Dislocation));
}

void ActiveGeneralsContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Generals().OnChanged); }

/// Shows the generals who are active in the base, and whether there is a free place for another one. A tap on a general
/// opens the page where the player chooses the active generals.
void ActiveGeneralsContext::Refresh(const UserReadGuard& user) {
    IsGeneralEnabled.Set(GeneralsHelper::AreOpen(user));
    const auto ids = IsGeneralEnabled ? user.Generals().ActiveGenerals() : List<int64_t>::New();
    CanActivateGeneral.Set(IsGeneralEnabled &&
                           ids.Count() < StaticData::Current()->GeneralsData->MaxActiveGeneralsCount);
    const auto generals =
        ids.Select([&](int64_t id) { return user.Generals().Get(id); }).Where([](const auto& general) {
            return general != nullptr;
        });
    ActiveGenerals->Fill<GeneralItemContext>(generals,
                                             [&](GeneralItemContext& card, const Ref<UserGeneralInfo>& general) {
                                                 card.Set(user, general);
                                                 card.OnSelect = [](int64_t) { OpenPageOfActiveGenerals(); };
                                             });
}

/// Opens the page where the player can make another general active in the base. Only some types of generals can be
/// active there. If the player has no further general of these types, shows how to get one.
void ActiveGeneralsContext::OnActivateGeneralClick() {
    const auto user = AppModel::ReadUser();
    const auto canBeActivated = [&](const Ref<UserGeneralInfo>& general) {
        if (user.Generals().IsActive(general->Id)) return false;
        const auto type = StaticData::Current()->GeneralsData->GetType(static_cast<int32_t>(general->TypeId));
        const bool canWorkInBase = type->UsageInfo->SectorUsage != nullptr;
        return canWorkInBase;
    };
    if (user.Generals().GeneralsCollection().Any(canBeActivated))
        OpenPageOfActiveGenerals();
    else
        GeneralsHelper::OpenGeneralsIsEmptyAlert(
            Localized("forms-troopsSending-selectGeneral-alert-noGeneralsSuchType"));
}

}
