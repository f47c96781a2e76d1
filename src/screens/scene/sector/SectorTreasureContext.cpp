#include "screens/scene/sector/SectorTreasureContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/sector/TreasureWrapper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {

VANTREL_TYPE(SectorTreasureContext, Context,
             FIELD(IsThere), FIELD(Count), FIELD(ClickerTextValue), FIELD(ClickerAnimationTrigger),
             FIELD(StoresFullTrigger), METHOD(Click))
VANTREL_TYPE(SectorTreasuresContext, RefreshableContext, FIELD(Money), FIELD(Titanite), FIELD(Uranium))

void SectorTreasureContext::Set(const List<Ref<Resources>>& boxes) {
    const auto own = boxes.Where([this](const auto& box) { return box->FromType(_resourceType) > 0; });
    _box = own.FirstOrDefault();
    IsThere.Set(_box != nullptr);
    Count.Set(own.Count() > 1 ? vantrel::ToString(own.Count()) : String(""));
}

void SectorTreasureContext::Click() {
    AppViewModel::WaitingView()->DoClickerAction([self = Ref(this)] { self->Open(); });
}

/// Opens a box that lies in the base, and shows the collected amount. If the player's storage has no room for the whole
/// content, the box stays closed, because the rest would be lost. A message appears instead.
void SectorTreasureContext::Open() {
    auto user = AppModel::EditUser();
    if (!_box) return;
    // An animation starts when its trigger changes from false to true.
    ClickerAnimationTrigger.Set(false);
    StoresFullTrigger.Set(false);
    const auto room = user.Resources().GetRoom();
    if (room && !room->GreaterOrEquals(*_box)) {
        StoresFullTrigger.Set(true);
        return;
    }
    if (!user.Treasure().TryOpenBox(user.Id(), *_box)) return;
    // Some quests ask the player to open a box.
    constexpr int32_t NoParameter = 0;
    QuestCompletionByClient::TryComplete(user, QuestCompletionByClientCode::OpenTreasure, NoParameter);
    ClickerTextValue.SetFormat("+{0}", static_cast<int64_t>(_box->FromType(_resourceType)));
    ClickerAnimationTrigger.Set(true);
}

SectorTreasuresContext::SectorTreasuresContext()
    : Money(ResourceTypeId::Money), Titanite(ResourceTypeId::Titanite), Uranium(ResourceTypeId::Uranium) {}

void SectorTreasuresContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Treasure().OnChanged); }

void SectorTreasuresContext::Refresh(const UserReadGuard& user) {
    const auto boxes = user.Treasure().GetBoxes(user.Id());
    for (auto* kind : {&*Money, &*Titanite, &*Uranium}) kind->Set(boxes);
}

}
