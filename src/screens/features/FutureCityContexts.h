#pragma once

#include "base/Action.h"
#include "screens/controls/AvatarContexts.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

class SpecialAbilityBattleInfo;
class Unit;
class UserPrize;

VANTREL_ENUM(FutureCityRequirementType, int32_t, UserLevel = 1, BattleLevel = 2, Technology = 3)

/// The city of the future is a part of the base for advanced players. This is one of the requirements for opening it.
struct FutureCityRequirement {
    FutureCityRequirementType Type;
    int32_t TechnologyId = 0;

    /// Returns the required player level, the required raid level, and then all required technologies.
    static List<FutureCityRequirement> All();
    static bool AreAllReached(const UserReadGuard& user);
};

/// A requirement for the city of the future. A button opens the screen where the player can fulfil the requirement.
class FutureCityRequirementContext : public Context {
    VANTREL_OBJECT(FutureCityRequirementContext)
    IntProperty RequirementType;
    BoolProperty IsReached;
    StringProperty Name;
    // The remaining time of the research, for example "1 : 56" and "1m 56s".
    StringProperty AdditionalText, TimeLeft;
    StringProperty ButtonLabel;

    void Set(const UserReadGuard& user, const FutureCityRequirement& requirement);
    void OnButtonClick();

private:
    void SetTechnology(const UserReadGuard& user);

    int32_t _technologyId = 0;
};

/// Parameters of the popup that lists the requirements for the city of the future.
class FutureCityRequirementsState : public StateFor<PopupType::FutureCityRequirementsPopup> {
public:
    Action<> OnUnlock;  // called after the city was unlocked
    explicit FutureCityRequirementsState(Action<> onUnlock = nullptr) : OnUnlock(std::move(onUnlock)) {}
};

/// Shows the requirements for the city of the future. If they are fulfilled, the player can unlock the city.
class FutureCityRequirementsPopupContext : public PopupContextRefreshable<FutureCityRequirementsState> {
    VANTREL_OBJECT(FutureCityRequirementsPopupContext)
    BoolProperty EnableToOpen;
    Child<ContextList<FutureCityRequirementContext>> Requirements;

    void OnOpenClick();

protected:
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;
};

/// Parameters of the popup that shows the active special abilities of marching troops.
class FutureCityAbilityState : public StateFor<PopupType::FutureCityAbilityPopup> {
public:
    int64_t UnitId;
    explicit FutureCityAbilityState(int64_t unitId) : UnitId(unitId) {}
    /// Opens the popup if the troops have active abilities.
    static void Open(const Unit& unit);
};

class FutureCityAbilityItemContext : public Context {
    VANTREL_OBJECT(FutureCityAbilityItemContext)
    IntProperty IconIndex;
    StringProperty Value;
    // Only set for the ability that hides a march from the enemy. `HideTravelTime` is the time until the enemy can see
    // the march. `LeftTravelTime` is the time until the march arrives.
    StringProperty HideTravelTime, LeftTravelTime;
    // `HiddenFor` is like `HideTravelTime`, and `ArrivesIn` is like `LeftTravelTime`, but in the form "1m 56s".
    StringProperty HiddenFor, ArrivesIn;
    /// True if the march was hidden but is visible now.
    BoolProperty AlreadyVisible;

    void Set(const Unit& unit, const SpecialAbilityBattleInfo& ability);
};

/// Shows the special abilities of troops and the target of their march.
class FutureCityAbilityPopupContext : public PopupContextRefreshable<FutureCityAbilityState> {
    VANTREL_OBJECT(FutureCityAbilityPopupContext)
    StringProperty SectorName, MapPos;
    Child<AvatarExtendedContext> Avatar;
    Child<ContextList<FutureCityAbilityItemContext>> Abilities;

protected:
    bool NullableState() const override { return false; }
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;
};

/// Parameters of the popup that opens when the player has unlocked the city of the future. It shows the reward.
class FutureCityWelcomeState : public StateFor<PopupType::FutureCityWelcomePopup> {
public:
    const Ref<const UserPrize> Prize;
    explicit FutureCityWelcomeState(Ref<const UserPrize> prize) : Prize(std::move(prize)) {}
};

/// Shows the reward for unlocking the city of the future.
class FutureCityWelcomeContext : public PopupContext<FutureCityWelcomeState> {
    VANTREL_OBJECT(FutureCityWelcomeContext)
    Child<ContextList<TrophyItemContext>> Rewards;

protected:
    void Set() override;
};

}
