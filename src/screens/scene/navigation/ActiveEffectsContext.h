#pragma once

#include "screens/controls/TimeControls.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// Something that works for the player for a while. A tap opens his things.
class MainSceneEffectItemContext : public SimpleContext {
    VANTREL_OBJECT(MainSceneEffectItemContext)
    struct Params {
        static constexpr bool IsPlainMemory = true;
        String Picture;
        DateTime Until;
    };
    StringProperty Picture;  // in `Pictures/Rewards`
    Child<CountdownTimerContext> Duration;

    void Set(const Params& params);
    void OnClick();
};

/// What ends first, on the main screen.
class MainSceneActiveEffectsContext : public RefreshableContext {
    VANTREL_OBJECT(MainSceneActiveEffectsContext)
public:
    Child<ContextList<MainSceneEffectItemContext>> ActiveEffects;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
