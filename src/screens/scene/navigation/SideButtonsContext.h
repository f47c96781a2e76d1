#pragma once

#include "base/List.h"
#include "screens/controls/TimeControls.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// What a small button beside the sector and the map tells and opens.
struct SideButton {
    static constexpr bool IsPlainMemory = true;

    const char* Caption;  // a key
    const char* Picture;
    Action<> OnClick;
    /// What waits behind it.
    int32_t Amount = 0;
    /// The player should look at it.
    bool IsHighlighted = false;
    std::optional<DateTime> Until = {};
    /// When it is to be made anew, if that is earlier.
    std::optional<DateTime> Change = {};
};

class MainUiButtonContext : public SimpleContext {
    VANTREL_OBJECT(MainUiButtonContext)
    StringProperty Caption, Picture;
    IntProperty Amount;
    BoolProperty IsHighlighted;
    Child<CountdownTimerContext> Timer;

    void Set(const SideButton& button);
    void OnClick() { _onClick.SafeInvoke(); }

private:
    Action<> _onClick;
};

/// Those that are of use now.
class SideButtonsContext : public RefreshableContext {
    VANTREL_OBJECT(SideButtonsContext)
public:
    /// With the scene's context, which must be there.
    SideButtonsContext();

    /// Of the main scene.
    WrapperProperty<int32_t> MainSceneMode;
    /// Ways to what the player has, and what he should see or do now.
    Child<ContextList<MainUiButtonContext>> Ways, Occasions;
    /// The time until any of them changes.
    Child<CountdownTimerContext> Change;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    const Action<> _onModeChanged{this, &SideButtonsContext::MarkAsDirty};
};

}
