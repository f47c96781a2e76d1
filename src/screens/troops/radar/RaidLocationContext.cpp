#include "screens/troops/radar/RaidLocationContext.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticData.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "screens/forms/QuestStates.h"
#include "screens/forms/TroopsStates.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "screens/troops/radar/SideMissionContext.h"
#include "screens/troops/sending/SendingRules.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/MapHelper.h"

namespace vantrel {

VANTREL_TYPE(RaidLocationContext, RefreshableContext,
    FIELD(Name), FIELD(TextureName), FIELD(Coords), FIELD(Range), FIELD(Level), FIELD(IsAttacking),
    FIELD(IsFutureLocation), FIELD(Status), FIELD(Force), FIELD(IsMarchedTo), FIELD(Closed), FIELD(IsSideMission),
    FIELD(CanOpenSideMission), FIELD(RewardCollection), FIELD(Organisation), FIELD(Description), FIELD(ShowDescription),
    METHOD(Action), METHOD(OnMoveToMap), METHOD(OpenSideMission), METHOD(ShowHideDescription))

/// Returns true for the first six raid locations and for future locations of level 1. The tutorial explains them on the
/// map, so a tap always leads to the map.
static bool MustOpenOnMap(int64_t id, bool isFuture, int32_t level) {
    return (id >= 1 && id <= 6) || (isFuture && level == 1);
}

void RaidLocationContext::Set(const UserReadGuard& user, const Ref<RaidLocation>& location) {
    const auto type = location ? location->Type() : nullptr;
    constexpr int32_t Weakest = 1, NotScouted = 5;  // the strongest enemies have the strength 4
    if (!type || location->Strength < Weakest || location->Strength > NotScouted) return;
    _id = location->Id;
    _pos = MapPosStruct(location->MapPos);
    Name.Set(LocalizedText::TextOf(type->Name));
    Organisation.Set(LocalizedText::TextOf(type->Description));
    Description.Set(LocalizedText::TextOf(type->DetailDescription));
    TextureName.Set(RaidLocationTypeIdExtension::GetRaidLocationSpriteName(*location));
    Coords.Set(LocationsHelper::GetMapPosString(location->MapPos));
    if (user.MapPos() && location->MapPos)
        Range.Set(MapHelper::GetDistanceString(*user.MapPos(), *location->MapPos));
    Level.Set(location->Level);
    IsAttacking.Set(type->IsAttacking());
    IsFutureLocation.Set(type->IsFutureLocation());
    IsSideMission.Set(location->IsStoryLocation());
    Closed.Set(location->Closed);
    // `LocationForce` has the same values as `Strength`, but no value for `NotScouted`. Show such a location like a
    // strong one (`High`). Show a location that the player has already won (`Closed`) like a weak one (`Low`).
    if (Closed) {
        Force.Set(LocationForce::Low);
        Status.Set(Localized("forms-sideMission-done"));
    } else {
        const auto outlook = RaidOutlook::Get(user, *location);
        Force.Set(std::min(outlook.Strength, static_cast<int32_t>(LocationForce::High)));
        Status.Set(LocationsHelper::GetGarrisonText(*location, outlook));
    }
    IsMarchedTo.Set(user.Units().Get().Any(UnitIs::ThisUser && UnitIs::MovingForward &&
                                           UnitIs::TargetedToRaidLocation && UnitIs::WithTarget(_id)));

    RewardCollection->Clear();
    CanOpenSideMission.Set(false);
    if (!IsSideMission) return;
    _storyId = location->StoryInfo->StoryId;
    _stepId = location->StoryInfo->StepId;
    CanOpenSideMission.Set(Features()->StoryRaidsEnabled && SideMissionContext::FindQuest(user, _storyId, _stepId));
    if (const auto reward = LocationsHelper::GetStoryReward(*location))
        RewardCollection->Set(TrophyDataFactory::Get(user, reward));
}

void RaidLocationContext::Action() {
    if (!AppModel::IsActive() || !TroopsSendingHelper::CheckMarches(*GetSending())) return;
    OpenTroopsSendingForm();
    AppViewModel::CloseAllPopups();
}

Ref<TroopsSendingState> RaidLocationContext::GetSending() const {
    const auto order = IsAttacking ? TroopsOrderId::Robbery : TroopsOrderId::Reinforcement;
    return New<TroopsSendingState>(TroopsFilterSettings::OnRaidLocation(_id, order),
                                   TroopsFilterCategories::ThisUserAll);
}

void RaidLocationContext::OpenTroopsSendingForm() {
    if (TroopsSendingHelper::IfUserOnMap()) TroopsSendingHelper::Open(GetSending());
}

/// Asks whether to show the raid location on the map or to send troops to it. For the first raid locations, opens the
/// map without a question.
void RaidLocationContext::OnMoveToMap() {
    const auto go = [pos = _pos] {
        AppViewModel::Forms()->CloseSync();
        Service<MainSceneManager>()->OpenMap(pos);
    };
    if (MustOpenOnMap(_id, IsFutureLocation, Level)) return go();
    const auto question =
        Choice(Localized("controls-raidLocationAvatarTemplate-goToMapAlert"),
               Localized("popups-teleportInfoPopup-toMap"),
               Localized(IsAttacking ? "forms-common-troopsOrderIdAttack" : "forms-radar-defend"));
    vantrel::Ask(question, go, [held = Ref(this)] { held->Action(); });
}

void RaidLocationContext::OpenSideMission() {
    if (CanOpenSideMission) AppViewModel::Forms()->Open(New<SideMissionState>(_storyId, _stepId));
}

/// Shows or hides the description. It hides by itself after some seconds.
void RaidLocationContext::ShowHideDescription() {
    ShowDescription.Set(!ShowDescription);
    _shownSeconds = 0;
    if (!ShowDescription) return Subscriber.DisableOnNormalized();
    Subscriber.EnableOnNormalized(AppModel::ReadUser());
}

void RaidLocationContext::OnEnabled() { ShowDescription.Set(false); }

void RaidLocationContext::RefreshOnNormalized(const UserReadGuard&) {
    static constexpr int32_t DescriptionSeconds = 5;
    ++_shownSeconds;  // this function is called once each second
    if (_shownSeconds < DescriptionSeconds) return;
    ShowDescription.Set(false);
    Subscriber.DisableOnNormalized();
}

}
