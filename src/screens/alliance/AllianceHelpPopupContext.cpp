#include "screens/alliance/AllianceHelpPopupContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/AllianceHelpCommands.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/UserContactData.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/alliance/AllianceHelpRequestsHelper.h"
#include "screens/controls/Drafts.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/ContactStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "screens/troops/LocationsHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(AllianceHelpTimeItemContext, Context, FIELD(Time), FIELD(Selected), METHOD(OnClick))
VANTREL_TYPE(AllianceHelpPopupContext, PopupContextRefreshableBase,
    FIELD(Title), FIELD(Description), FIELD(TimeItems), FIELD(CanCreateRequest), FIELD(CanCreateUserAttackRequest),
    FIELD(IsForResources), FIELD(IsForAttack), FIELD(Money), FIELD(Uranium), FIELD(Titanite), FIELD(TargetSelected),
    FIELD(TargetAvatar), FIELD(Name), FIELD(Position), METHOD(OnCreateClick), METHOD(GoOnMapClick),
    METHOD(ChooseNoteClick), METHOD(ClearTarget))

using TypeId = AllianceHelpRequestTypeId;

void AllianceHelpTimeItemContext::Set(const State& state) {
    _state = state;
    Time.Set(FormatHelper::GetDateTimeString(TimeSpan::FromHours(state.Hours), DateFormatModes::Single));
    Selected.Set(state.Selected);
}

AllianceHelpPopupContext::AllianceHelpPopupContext() {
    for (const auto& slider :
         {Ref<SliderSimpleContext>(Money), Ref<SliderSimpleContext>(Uranium), Ref<SliderSimpleContext>(Titanite)})
        slider->InputSelectorValue.OnChange.Subscribe(_onAmountChanged);
}

void AllianceHelpPopupContext::OnAmountChanged() {
    CanCreateRequest.Set(Money->InputSelectorValue + Uranium->InputSelectorValue + Titanite->InputSelectorValue > 0);
}

TypeId AllianceHelpPopupContext::Type() const {
    return CurrentState ? CurrentState->RequestTypeId : TypeId::AttackSector;
}

static constexpr const char* AttackText = "attack.text";
static constexpr const char* AttackTime = "attack.time";

void AllianceHelpPopupContext::KeepInput() {
    if (!IsForAttack) return;
    Drafts::Keep(AttackText, Description);
    Drafts::Keep(AttackTime, vantrel::ToString(_durationIndex));
}

/// Prepares the popup for the type of the request. For an attack, the player may have left the popup to choose a
/// target. So restores the text and the duration that KeepInput() has saved.
void AllianceHelpPopupContext::Set() {
    _durationIndex = 0;
    IsForResources.Set(Type() == TypeId::Resources);
    IsForAttack.Set(!IsForResources && Type() != TypeId::Reinforcement);
    if (IsForResources)
        Title.SetLocalizedValue("popups-allianceHelpPopupBaseContext-title-resources");
    else if (IsForAttack)
        Title.SetLocalizedValue("popups-allianceHelpPopupBaseContext-title-attack");
    else
        Title.SetLocalizedValue("popups-allianceHelpPopupBaseContext-title-reinforcement");
    auto times = List<AllianceHelpTimeItemContext::State>::New();
    const auto type = AllianceHelpWrapper::GetRequestType(Type());
    if (type && type->DurationHours)
        for (int32_t i = 0; i < type->DurationHours.Count(); ++i)
            times.Add({i, type->DurationHours[i], i == 0, {this, &AllianceHelpPopupContext::SelectTime}});
    TimeItems->Set(times);
    if (IsForAttack) {
        if (const auto savedText = Drafts::Take(AttackText); savedText != "") Description.Set(savedText);
        const auto savedDurationIndex = Drafts::Take(AttackTime);
        for (int32_t i = 0; i < times.Count(); ++i)
            if (savedDurationIndex == vantrel::ToString(i)) SelectTime(i);  // drafts are stored as text
    }
    PopupContextRefreshable::Set();
}

void AllianceHelpPopupContext::SelectTime(int32_t index) {
    _durationIndex = index;
    for (int32_t i = 0; i < TimeItems->Count(); ++i) (*TimeItems)[i]->Selected.Set(i == index);
}

void AllianceHelpPopupContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().Help().OnChanged);
}

/// Shows the sliders for the requested resources or the target of the attack, and updates whether the request can be
/// sent.
void AllianceHelpPopupContext::Refresh(const UserReadGuard& user) {
    if (IsForResources) {
        const auto limit = user.Alliance().Help().GetResourceRequestLimit();
        const auto setSlider = [&](SliderSimpleContext& slider, double Resources::*resource) {
            const int32_t maximum = limit ? ToInt32((*limit).*resource) : 0;
            slider.Set(SliderSimpleContext::State{0, maximum, slider.InputSelectorValue});
        };
        setSlider(*Money, &Resources::Money);
        setSlider(*Uranium, &Resources::Uranium);
        setSlider(*Titanite, &Resources::Titanite);
    }
    ShowTarget(user);
    // The player can choose a target from the contacts only if the limit for requests isn't reached.
    CanCreateUserAttackRequest.Set(
        user.Alliance().Help().CanCreateNewRequest(TypeId::AttackSector, /*targetId=*/std::nullopt));
    // The player can always request troops. A request for an attack needs a target. A request for resources needs an
    // amount, which `OnAmountChanged` checks when the player moves a slider.
    if (!IsForResources) CanCreateRequest.Set(!IsForAttack || TargetSelected);
}

/// Shows the target that the alliance should attack: the base of a player (`AttackSector`) or a place on the map.
void AllianceHelpPopupContext::ShowTarget(const UserReadGuard& user) {
    TargetSelected.Set(CurrentState && CurrentState->TargetId);
    if (!TargetSelected) return;
    const int64_t id = *CurrentState->TargetId;
    const auto show = [&](const auto& note, const String& name) {
        TargetAvatar->Set(user, note);
        Name.Set(name);
        Position.Set(LocationsHelper::GetMapPosString(note->MapPos));
    };
    if (Type() == TypeId::AttackSector) {
        if (const auto note = AppModel::UserNotes()[id]) show(note, note->SectorName);
    } else if (const auto note = AppModel::LocationNotes()[id]) {
        show(note, note->Name);
    }
}

String AllianceHelpPopupContext::GetAlert(const UserReadGuard& user) const {
    const auto& help = user.Alliance().Help();
    if (!IsForAttack) {
        if (help.CanCreateNewRequest(Type(), /*targetId=*/std::nullopt)) return "";
        return IsForResources ? "clanHelp-requestItem-alertText-limitReached-resources"
                              : "clanHelp-requestItem-alertText-limitReached-reinforcement";
    }
    if (help.IsLimitReached(Type(), /*targetId=*/std::nullopt))
        return "clanHelp-requestItem-alertText-limitReached-attack";
    if (!help.HasRequestPermissions(Type())) return "clanHelp-requestItem-alertText-hasnotPermissions";
    return help.GetAttackRequestsCount(GetTargetId()) > 0
               ? AllianceHelpRequestsHelper::GetSameTargetKey(help, Type(), GetTargetId())
               : "";
}

/// Returns the id of the target for the server: positive for players, and negative for places on the map.
int64_t AllianceHelpPopupContext::GetTargetId() const {
    const int64_t id = *CurrentState->TargetId;
    return Type() == TypeId::AttackSector ? id : -std::abs(id);
}

/// Sends the request. Closes the popup and calls `OnOk` without waiting for the answer. If the server refuses, keeps
/// the player's input for the next try.
void AllianceHelpPopupContext::Send(const Ref<BaseAddRequestAllianceHelpCmd>& request) {
    request->IfStarting([self = Ref(this)] {
        const auto onOk = self->CurrentState ? self->CurrentState->OnOk : Action<>();
        self->ClosePopup();
        onOk.SafeInvoke();
    });
    request->IfError([self = Ref(this)] { self->KeepInput(); });
    Do(request);
}

/// Sends the request to the alliance. If the alliance's rules don't allow the request, shows the reason. Does nothing
/// if the request is incomplete, see `CanCreateRequest`.
void AllianceHelpPopupContext::OnCreateClick() {
    if (!CanCreateRequest) return;
    if (const auto alert = GetAlert(AppModel::ReadUser()); alert != "") return ShowMessage(alert);
    const auto descriptionOr = [&](const char* defaultKey) {
        return Description.Value() == "" ? Localized(defaultKey) : Description.Value();
    };
    // Requests can be marked as important. The popup has no button for this, so it marks all requests.
    if (IsForResources) {
        // The popup shows no text field for this type of request, so the description is empty.
        const auto requestedResources =
            Resources::FromTUM(Titanite->InputSelectorValue, Uranium->InputSelectorValue, Money->InputSelectorValue);
        Send(New<AddResourcesRequestAllianceHelpCmd>(requestedResources, _durationIndex, /*important=*/true,
                                                     /*description=*/""));
    } else if (IsForAttack) {
        Send(New<AddAttackRequestAllianceHelpCmd>(Type(), GetTargetId(), _durationIndex, /*important=*/true,
                                                  descriptionOr("popups-allianceHelpBasePopup-attack-tempText")));
    } else {
        Send(New<AddReinforcementAllianceHelpRequestCmd>(
            _durationIndex, /*important=*/true, descriptionOr("popups-allianceHelpBasePopup-reinforcement-tempText")));
    }
}

void AllianceHelpPopupContext::GoOnMapClick() {
    if (!GlobalMapSectorsHelper::CheckIsMapAllowedWithPopup()) return;
    KeepInput();
    Service<MainSceneManager>()->OpenMap();
    AppViewModel::Forms()->Close();
    ClosePopup();
}

void AllianceHelpPopupContext::ChooseNoteClick() {
    KeepInput();
    ChooseContact(UserContactGroupId::Attack, /*isForHelp=*/true);
    ClosePopup();
}

void AllianceHelpPopupContext::ClearTarget() {
    CurrentState->TargetId.reset();
    MarkAsDirty();
}

}
