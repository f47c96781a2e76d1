#pragma once

#include "screens/controls/TimeControls.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// An effect that is active for a limited time. A tap opens the player's inventory.
class MainSceneEffectItemContext : public Context {
    VANTREL_OBJECT(MainSceneEffectItemContext)
    struct Params {
        static constexpr bool IsPlainMemory = true;
        String Picture;
        DateTime Until;
    };
    StringProperty Picture;  // name of a picture in `Pictures/Rewards`
    Child<CountdownTimerContext> Duration;

    void Set(const Params& params);
    void OnClick();
};

/// The active effects on the main screen. The effect that ends next comes first.
class MainSceneActiveEffectsContext : public RefreshableContext {
    VANTREL_OBJECT(MainSceneActiveEffectsContext)
public:
    Child<ContextList<MainSceneEffectItemContext>> ActiveEffects;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
