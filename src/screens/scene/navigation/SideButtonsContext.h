#pragma once

#include "screens/controls/TimeControls.h"
#include "screens/scene/navigation/SideButton.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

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

/// All that are of use now.
class SideButtonsContext : public RefreshableContext {
    VANTREL_OBJECT(SideButtonsContext)
public:
    /// With the scene's context, which must be there.
    SideButtonsContext();

    /// Of the main scene.
    WrapperProperty<int32_t> MainSceneMode;
    /// Those beside the sector, where there is room for a few: what waits for the player comes first.
    Child<ContextList<MainUiButtonContext>> Beside;
    /// Those that stand behind "More", where the parts of the game have their own.
    Child<ContextList<MainUiButtonContext>> Others;
    /// How much waits there that isn't seen beside the sector, or on the map, where none of them stands.
    IntProperty HiddenCount;
    /// The time until any of them changes.
    Child<CountdownTimerContext> Change;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    const Action<> _onModeChanged{this, &SideButtonsContext::MarkAsDirty};
};

}
