/*
 * Turns the latest game event into a short list of integers that a tutorial condition can be
 * compared with. A `Make` function stores the kind of event together with the object or flags that
 * belong to it. `Check` then builds the numbers from that stored data, once for each condition it
 * is given, so they show the state of the object at the time of the check. The initial event takes
 * another path, because it is answered from the player's state. The list is one shared buffer,
 * which is cleared before it is filled again.
 */
#include "screens/wizard/WizardEvent.h"

#include "model/army/BattleResult.h"
#include "model/army/TroopsFactory.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticSlotData.h"
#include "model/messages/Message.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/MailStates.h"
#include "screens/forms/QuestStates.h"
#include "screens/forms/TroopsStates.h"
#include "screens/forms/VipStates.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IAppView.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

using Event = WizardManager::Event;

// Lists of `int32_t` in braces take a bool as 0 or 1, but scoped enums don't convert by
// themselves, so they go through this cast.
template <class T>
static constexpr int32_t Number(T value) noexcept {
    return static_cast<int32_t>(value);
}

/// Prepares the description of a new event, and removes the data of the last one.
void Event::Begin(Kind kind) {
    _kind = kind;
    // Clears the data of all kinds, so a `Make` function must call `Begin` before it stores its
    // own object or flags. In the other order, they would be lost.
    _sceneObject = nullptr;
    _quest = nullptr;
    _troopsOrder = nullptr;
    _form = nullptr;
    _popup = nullptr;
    _isOpened = _isTowersMode = false;
    _states.Clear();
}

void Event::Make(const Ref<SceneObject>& sceneObject) {
    Begin(Kind::SceneObject);
    _sceneObject = sceneObject;
}
void Event::Make(const Ref<QuestState>& quest) {
    Begin(Kind::Quest);
    _quest = quest;
}
void Event::Make(const Link<IFormState>& form) {
    Begin(Kind::Form);
    _form = form;
}
void Event::Make(const Link<IPopupState>& popup) {
    Begin(Kind::Popup);
    _popup = popup;
}
void Event::Make(const Ref<TroopsOrder>& order) {
    Begin(Kind::TroopsOrder);
    _troopsOrder = order;
}
void Event::MakeExplicitFormCheck(const Link<IFormState>& form) {
    Begin(Kind::ExplicitFormCheck);
    _form = form;
}
void Event::MakeFormsChain(bool opened) {
    Begin(Kind::FormsChain);
    _isOpened = opened;
}
void Event::MakeMap(bool shown, bool towersMode) {
    Begin(Kind::Map);
    _isOpened = shown;
    _isTowersMode = towersMode;
}

// Compares a condition with numbers that the caller supplies, without using the stored event. It
// overwrites `_states`, which does no harm because `Check` clears the list before describing an
// event.
bool Event::Matches(const WizardCondition& condition, std::initializer_list<int32_t> state) {
    _states.Clear();
    for (const int32_t each : state) _states.Add(each);
    return condition.Check(_states);
}

bool Event::Check(const UserReadGuard& user, const WizardCondition& condition) {
    if (_kind == Kind::Initial) return CheckInitial(user, condition);
    // `Describe` only appends. Without this, the numbers from the previous condition would stay in
    // front, and the first number would no longer be the type of this event.
    _states.Clear();
    Describe(user);
    return condition.Check(_states);
}

void Event::Add(std::initializer_list<int32_t> states) {
    for (const int32_t state : states) _states.Add(state);
}

/// Converts the event to numbers, which are then compared with each condition. The first number is the type of
/// condition that the event can fulfil. For example, an event that begins with `FormOpened` and 5 means that the shop
/// for buildings was opened.
void Event::Describe(const UserReadGuard& user) {
    using enum ConditionType;
    switch (_kind) {
    case Kind::None:
    case Kind::Initial: return;  // compares the conditions with the player's state and not with numbers
    case Kind::SceneObject:
        // A building with `TypeId` 12 and `Level()` 3 gives 1, 12, 3 while it is in progress, and
        // 0, 12, 3 when it isn't.
        return Add({GetConstructionType(_sceneObject->InProgress()), _sceneObject->TypeId, _sceneObject->Level()});
    case Kind::Quest: {
        const bool isOpen = _quest->StateId == QuestStateId::New || _quest->StateId == QuestStateId::InProgress;
        auto type = isOpen ? QuestOpened : QuestCompleted;
        // Tutorials must ignore quests that the player has completed before. So use a type that conditions about quests
        // never have.
        const bool wasCompletedBefore = user.Quests().CompletedFluentQuests().Contains(_quest->QuestId);
        // The lookup uses `QuestId`, but the number added below is `PrototypeId`. A quest with
        // prototype 40 that was completed before gives 12, 40 instead of 6, 40 or 7, 40.
        if (wasCompletedBefore) type = HasOpenedForm;
        return Add({Number(type), _quest->PrototypeId});
    }
    case Kind::Form: return DescribeForm(user, FormOpened);
    // Only an opened screen gets the special type 30 here. If the screen is already closed, the
    // event looks like a normal `FormClosed`.
    case Kind::ExplicitFormCheck: return DescribeForm(user, ExplicitCheckFormOpened);
    case Kind::Popup:
        if (_popup) Add({Number(_popup->IsOpened() ? PopupOpened : PopupClosed), Number(_popup->Type())});
        return;
    case Kind::ExplicitCall: return Add({Number(ExplicitCall)});
    case Kind::FormsChain: return Add({Number(FormsChainChanged), _isOpened});
    case Kind::Map: return Add({Number(MapStateChanged), _isOpened, _isTowersMode});
    // The event stores no scene, so this reads the scene that is current during the check.
    case Kind::Scene: return Add({Number(SceneLoaded), Number(AppViewModel::AppView()->CurrentScene())});
    case Kind::TroopsOrder:
        // The last number is 1 if the order has no finish time and 0 if it has one.
        return Add({Number(TroopsQueueChanged), _troopsOrder->TypeId,
                    !_troopsOrder->ConstructionInfo->ConstructionFinishTime});
    case Kind::Error: return Add({Number(ErrorOccurred)});
    case Kind::ClickTransfer: return Add({Number(ClickQuestTransfer), 1});
    }
}

void Event::DescribeForm(const UserReadGuard& user, ConditionType opened) {
    if (!_form) return;
    Add({Number(_form->IsOpened() ? opened : ConditionType::FormClosed), Number(_form->Type())});
    // Closed screens are normally described by two numbers only. The quest screen also keeps its
    // details when it closes, so a condition can wait until the screen of one certain quest is
    // closed: 3, the form type, then the quest's prototype.
    if (_form->IsOpened() || _form->Type() == FormType::QuestInfoForm) AddFormDetails(user);
}

// Finds the kind of a building slot, so that conditions can name a kind of slot and not one place.
// Returns -1 if no slot has this id.
static int32_t KindOfSlot(std::optional<int32_t> id) {
    const auto slot =
        StaticData::Current()->SlotData->Slots.FirstOrDefault([&](const auto& each) { return each->Id == id; });
    return slot ? Number(slot->KindId) : -1;
}

/// Adds numbers that describe the content of the screen. With them, a condition can wait for certain content, for
/// example for the screen of one building.
void Event::AddFormDetails(const UserReadGuard& user) {
    // The class of this state depends on the screen, so the cases below convert it first. If the
    // conversion or a lookup gives nothing, no details are added and the list ends after the form
    // type.
    const auto raw = _form->CurrentContextState();
    switch (_form->Type()) {
        using enum FormType;
    case BuildingShopForm:
        if (const auto state = raw.As<BuildingShopState>()) Add({KindOfSlot(state->SlotId)});
        return;
    case UnitInfoForm:
        if (const auto state = raw.As<UnitInfoState>(); state && state->UnitType) Add({state->UnitType->Id});
        return;
    case BuildingInfoForm: {
        const auto state = raw.As<BuildingInfoState>();
        // The screen holds a reference to the building, which is looked up in the player's data.
        // An opened screen then gives 2, the form type, the building's type and its level.
        if (const auto building = state ? state->ObjectRef.Get(user) : nullptr)
            Add({building->TypeId, building->Level()});
        return;
    }
    case TechInfoForm: {
        const auto state = raw.As<TechInfoState>();
        if (const auto technology = state ? state->SceneObjectRef.Get(user) : nullptr) Add({technology->TypeId});
        return;
    }
    case RadarForm:
    case CurrentUserInfoForm:
        // This is the tab that is selected during the check, while the cases further down use the
        // tab that the screen's state asks for.
        if (const auto tabs = _form->TabNavigation()) Add({tabs->CurrentIndex()});
        return;
    case TroopsSendingForm:
        if (const auto state = raw.As<TroopsSendingState>())
            Add({state->MineInfo->IsDynamicMine, Number(state->FilterSettings.MapObjTypeId)});
        return;
    case BattleResultForm: {
        const auto state = raw.As<BattleResultState>();
        const auto message = state ? user.Messages().Repository().GetMessage(state->MessageId) : nullptr;
        // The body's type is checked before the battle result is used, since messages of other
        // types can't describe a battle.
        if (!message || message->Body->TypeId != MessageTypeId::BattleResult || !message->Body->BattleResult) return;
        const auto& battle = *message->Body->BattleResult;
        // The defender comes before the attacker, and conditions must list the two ids in the same
        // order.
        return Add({Number(battle.DefenderUserId), Number(battle.AttackerUserId)});
    }
    case QuestInfoForm: {
        const auto state = raw.As<QuestInfoState>();
        if (const auto quest = state ? state->QuestState.Get(user) : nullptr) Add({quest->PrototypeId});
        return;
    }
    case VipStatusForm:
        if (const auto state = raw.As<VipStatusState>()) Add({Number(state->TabToOpen)});
        return;
    case GeneralsCenterForm:
        if (const auto state = raw.As<GeneralsCenterState>()) Add({Number(state->TabToOpen), Number(state->Category)});
        return;
    // Other screens are described only by the condition type and the form type. A new case must
    // append its numbers in a fixed order, because conditions depend on their positions.
    default: return;
    }
}

}
