#pragma once

#include "session/social/ShareAction.h"
#include "viewmodel/Context.h"

namespace vantrel {

/// A button with which the player publishes a success on Facebook, for example a won battle. `CanShare` is false if
/// this isn't possible. To add the button to a form, add this context to the form's context:
///
///     Child<ShareStoryContext> Sharing;
///     Sharing->Set(ShareStoryContext::Story::WinBattle);
///
/// Then add the button to the form's template:
///
///     - {from: Profile/Share, name: Share, BindingMasterPath: {MasterPath: Sharing}}
class ShareStoryContext : public Context {
    VANTREL_OBJECT(ShareStoryContext)
public:
    using Story = ShareActionBuilder::OGStoryType;

    BoolProperty CanShare;

    void Set(Story story) { Set(ShareActionBuilder::Build(story, &OnShared)); }
    void SetLevel(int32_t level) { Set(ShareActionBuilder::Build(level, &OnShared)); }
    void Clear() { Set(nullptr); }
    void Share();

private:
    void Set(const Ref<OgShareAction>& action);
    static void OnShared(const FbGraphResult& result);

    Ref<OgShareAction> _action;
};

}
