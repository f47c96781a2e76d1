#pragma once

#include <string_view>
#include <vector>

#include "screens/controls/TimeControls.h"
#include "screens/scene/navigation/SideButton.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class MainUiButtonContext : public Context {
    VANTREL_OBJECT(MainUiButtonContext)
    StringProperty Caption, Picture;
    IntProperty Amount;
    BoolProperty IsHighlighted;
    BoolProperty IsReward;  // true if the number counts rewards
    Child<CountdownTimerContext> Timer;

    void Set(const SideButton& button);
    void OnClick() { _onClick.SafeInvoke(); }

private:
    Action<> _onClick;
};

/// All small buttons that are useful for the player now.
class SideButtonsContext : public RefreshableContext {
    VANTREL_OBJECT(SideButtonsContext)
public:
    /// Connects `MainSceneMode` to the context of the main scene, so this context must already exist.
    SideButtonsContext();

    /// The part of the main scene that is shown: the base, the future city or the map. Contains a `MainSceneModes`.
    WrapperProperty<int32_t> MainSceneMode;
    /// The button that opens the shop for gold.
    Child<MainUiButtonContext> Shop;
    /// The buttons beside the base. There is only room for a few, so buttons with something new are preferred. Each
    /// button keeps its place as long as it is visible.
    Child<ContextList<MainUiButtonContext>> Beside;
    /// The buttons in the menu's two lists. For some features, the menu has a separate button. These features aren't in
    /// the lists.
    Child<ContextList<MainUiButtonContext>> Rewards, Others;
    /// The number of buttons that aren't visible although the player can claim a reward there. On the map, only the
    /// button of the shop is visible.
    IntProperty HiddenRewardCount;
    /// True if there is something else that is new in the menu, for example unread news.
    BoolProperty HasHiddenNews;
    /// The time until one of the buttons changes, for example because an offer ends. Then refreshes the buttons.
    Child<CountdownTimerContext> Change;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void CountHidden(const UserReadGuard& user, const List<SideButton>& all);

    std::vector<std::string_view> _places;  // the captions of the buttons in `Beside`, from top to bottom
    const Action<> _onModeChanged{this, &SideButtonsContext::MarkAsDirty};
};

}
