#pragma once

#include "base/Action.h"
#include "screens/controls/AvatarContexts.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

class SpecialAbilityBattleInfo;
class Unit;
class UserPrize;

VANTREL_ENUM(FutureCityRequirementType, int32_t, UserLevel = 1, BattleLevel = 2, Technology = 3)

struct FutureCityRequirement {
    FutureCityRequirementType Type;
    int32_t TechnologyId = 0;

    /// In the order in which players meet them.
    static List<FutureCityRequirement> All();
};

/// What the player needs for the future city, and the way there.
class FutureCityRequirementContext : public SimpleContext {
    VANTREL_OBJECT(FutureCityRequirementContext)
    IntProperty RequirementType;
    BoolProperty IsReached;
    StringProperty Name;
    StringProperty AdditionalText;  // how long its research still takes
    StringProperty ButtonLabel;

    void Set(const UserReadGuard& user, const FutureCityRequirement& requirement);
    void OnButtonClick();

private:
    void SetTechnology(const UserReadGuard& user);

    int32_t _technologyId = 0;
};

/// `PopupType::FutureCityRequirementsPopup`
class FutureCityRequirementsState : public Object {
public:
    Action<> OnUnlock;  // once the city is open
    explicit FutureCityRequirementsState(Action<> onUnlock = nullptr) : OnUnlock(std::move(onUnlock)) {}
};

/// Opens the future city to players who have all that it requires.
class FutureCityRequirementsPopupContext : public PopupContextRefreshable<FutureCityRequirementsState> {
    VANTREL_OBJECT(FutureCityRequirementsPopupContext)
    BoolProperty EnableToOpen;
    Child<ContextList<FutureCityRequirementContext>> Requirements;

    void OnOpenClick();

protected:
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;
};

/// `PopupType::FutureCityAbilityPopup`: troops that are on their way with special abilities that work this time.
class FutureCityAbilityState : public Object {
public:
    int64_t UnitId;
    explicit FutureCityAbilityState(int64_t unitId) : UnitId(unitId) {}
    /// Opens it if there are any.
    static void Open(const Unit& unit);
};

class FutureCityAbilityItemContext : public SimpleContext {
    VANTREL_OBJECT(FutureCityAbilityItemContext)
    IntProperty IconIndex;
    StringProperty Value;
    // Of a hidden march: until the enemy can see it, and until it arrives.
    StringProperty HideTravelTime, LeftTravelTime;
    /// It was hidden and isn't any more.
    BoolProperty AlreadyVisible;

    void Set(const Unit& unit, const SpecialAbilityBattleInfo& ability);
};

/// What the special abilities of troops do, and where they go.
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

/// `PopupType::FutureCityWelcomePopup`
class FutureCityWelcomeState : public Object {
public:
    const Ref<const UserPrize> Prize;
    explicit FutureCityWelcomeState(Ref<const UserPrize> prize) : Prize(std::move(prize)) {}
};

/// The city is open. What came with it.
class FutureCityWelcomeContext : public PopupContext<FutureCityWelcomeState> {
    VANTREL_OBJECT(FutureCityWelcomeContext)
    Child<ContextList<TrophyItemContext>> Rewards;

protected:
    void Set() override;
};

}
