#pragma once

#include <optional>

#include "model/player/UserRef.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class SceneObject;
class TimeSpan;

/// What a building tells the player by a bubble, or by a number.
VANTREL_ENUM(SpecialClickerType, int32_t, None = 0, Radar = 1, SkillPointCenter = 2, LogisticCenter = 3, Altar = 4,
             ResearchCenter = 5, Hospital = 6, CommandCenter = 7, Bunker = 8, Gate = 9, Units = 10, Consulate = 11,
             BattleExp = 12, DefenceCenter = 13,
             // Pictures of the logistic center.
             GiftsToSend = 14, FriendsLogin = 15)

/// Calls for attention over a building: troops are ready, the alliance asks for help, somebody is wounded... Each kind
/// of building has a class of its own.
class SpecialClickerContext : public RefreshableContext {
    VANTREL_OBJECT(SpecialClickerContext)
public:
    /// The bubble, with the picture of a `SpecialClickerType`.
    BoolProperty ClickerVisibility;
    IntProperty ClickerIconIndex;
    /// The troops that it is about; 0 for none.
    IntProperty UnitType;
    /// The `UnitShopTab` of those that could be trained while nobody is; -1 otherwise.
    IntProperty FreeQueueIcon{-1};
    /// What it is about is over, and a tap brings it.
    BoolProperty Done;
    // Or it goes on for a while; the progress is from 0 to 1.
    BoolProperty IsLoading;
    FloatProperty ClickerLoadProgress;
    StringProperty ClickerTimer;
    /// How many troops are ready though others aren't; "" for none.
    StringProperty ClickerCount;
    /// What a tap has brought.
    StringProperty ClickerTextValue;
    /// Goes off and on again to show that.
    BoolProperty ClickerAnimationTrigger;
    // How many are there.
    BoolProperty CounterIndicatorVisibility;
    LongProperty CounterIndicatorValue;
    /// Behind that, the mines that the radar has found.
    StringProperty LocationsCount;
    /// What they are: a `SpecialClickerType`, or 5 for wounded who can be healed for nothing.
    IntProperty CounterIconIndex;

    /// One that shows nothing for a building that never calls.
    static Ref<SpecialClickerContext> For(int32_t buildingTypeId);
    void Set(const UserRef<SceneObject>& building);
    virtual void OnClickClicker() {}

protected:
    virtual SpecialClickerType Type() const { return SpecialClickerType::None; }
    virtual void Show(const UserReadGuard& user, const SceneObject& building) {}
    void Refresh(const UserReadGuard& user) final;

    const UserRef<SceneObject>& Building() const noexcept { return _building; }
    void ShowCount(int64_t count);
    /// On a plain bubble; 0 for none.
    void ShowTroops(int32_t typeId);
    /// Without a progress nothing goes on.
    void ShowProgress(std::optional<int32_t> percent, std::optional<TimeSpan> left);

private:
    UserRef<SceneObject> _building;
};

}
