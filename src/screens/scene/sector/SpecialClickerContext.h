#pragma once

#include <optional>

#include "model/player/UserRef.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class SceneObject;
class TimeSpan;

/// The type of information that a bubble or a number above a building shows.
VANTREL_ENUM(SpecialClickerType, int32_t, None = 0, Radar = 1, SkillPointCenter = 2, LogisticCenter = 3, Altar = 4,
             ResearchCenter = 5, Hospital = 6, CommandCenter = 7, Bunker = 8, Gate = 9, Units = 10, Consulate = 11,
             BattleExp = 12, DefenceCenter = 13,
             // Further pictures for the logistics centre: the player can send gifts, or sign in to a social network.
             GiftsToSend = 14, FriendsLogin = 15)

/// A bubble above a building that informs the player, for example about trained or wounded troops. Each type of
/// building has its own derived class.
class SpecialClickerContext : public RefreshableContext {
    VANTREL_OBJECT(SpecialClickerContext)
public:
    /// True if the bubble is visible. `ClickerIconIndex` is the `SpecialClickerType` that selects its picture.
    BoolProperty ClickerVisibility;
    IntProperty ClickerIconIndex;
    /// The type of the troops that the bubble above the building shows, or 0 if it shows no troops.
    IntProperty UnitType;
    /// If the building trains no troops now, the bubble shows which kind of troops the player could train there. This
    /// is the kind as a `UnitShopTab`. -1 hides the picture, because troops are being trained.
    IntProperty FreeQueueIcon{-1};
    /// True if the building has finished its job, for example a training. A tap then collects the result.
    BoolProperty Done;
    // `IsLoading` is true while the building works, for example trains troops. The progress is from 0 to 1.
    BoolProperty IsLoading;
    FloatProperty ClickerLoadProgress;
    StringProperty ClickerTimer;
    /// The number of troops that the player can already collect, although the rest of their order is still in training.
    /// "" if there are none.
    StringProperty ClickerCount;
    /// What a tap has collected, for example "+20" for 20 trained soldiers.
    StringProperty ClickerTextValue;
    /// Starts the animation of `ClickerTextValue` when it changes from false to true.
    BoolProperty ClickerAnimationTrigger;
    // A number above the building, for example the number of wounded troops.
    BoolProperty CounterIndicatorVisibility;
    LongProperty CounterIndicatorValue;
    /// The radar shows two numbers: "3\2" is 3 raids and 2 mines. `CounterIndicatorValue` contains the 3, and this text
    /// is the rest, "\2". It is "" for all other buildings.
    StringProperty LocationsCount;
    IntProperty MinesCount;  // the 2 of "3\2"
    /// Selects the picture beside the number. This is the `SpecialClickerType` of the bubble, with one exception: the
    /// hospital uses 5 if wounded troops can be healed for free.
    IntProperty CounterIconIndex;

    /// Creates the bubble for a type of building. For buildings without a bubble, the result never shows anything.
    static Ref<SpecialClickerContext> For(int32_t buildingTypeId);
    void Set(const UserRef<SceneObject>& building);
    virtual void OnClickClicker() {}

protected:
    virtual SpecialClickerType Type() const { return SpecialClickerType::None; }
    virtual void Show(const UserReadGuard& user, const SceneObject& building) {}
    void Refresh(const UserReadGuard& user) final;

    const UserRef<SceneObject>& Building() const noexcept { return _building; }
    /// Shows a number above the building. Hides a 0 unless `isZeroShown` is true.
    void ShowCount(int64_t count, bool isZeroShown = false);
    /// Shows troops of this type in the bubble. If `typeId` is 0, the bubble keeps its ordinary picture.
    void ShowTroops(int32_t typeId);
    /// Shows for a moment how many troops a tap has collected.
    void ShowCollected(int64_t count);
    /// Shows the progress of a job. If `percent` is null, no job is running.
    void ShowProgress(std::optional<int32_t> percent, std::optional<TimeSpan> left);
    void HideProgress() { ShowProgress({}, {}); }

private:
    UserRef<SceneObject> _building;
};

}
