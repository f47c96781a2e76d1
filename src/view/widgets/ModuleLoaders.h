#pragma once

#include "view/resources/ContentRecords.h"
#include "view/resources/ModuleLoader.h"

namespace vantrel {

/// The look of a reward.
VANTREL_ENUM(TrophyAppearanceType, int32_t,
    Regular = 0, Big = 1, Mini = 2, TournamentMini = 5, RegularIconOnly = 6, MiniIconOnly = 7)

/// The template for each type of reward.
///
///     TrophiesMapper: {Map: {Troops: {Regular: !template Trophies/Troops}}}
class TrophiesMapper : public ContentRecord<TrophiesMapper> {
    VANTREL_OBJECT(TrophiesMapper)
    Dictionary<String, Dictionary<TrophyAppearanceType, Link<SceneNode>>> Map;

    /// Returns the template for a type of reward. Returns null if there is none.
    Link<SceneNode> GetByType(const String& trophyType,
                              TrophyAppearanceType appearance = TrophyAppearanceType::Regular) const;
};

/// Shows a reward. `BundleObjectName` is the type of the reward.
class UUITrophyModuleLoader : public ModuleLoader {
    VANTREL_OBJECT(UUITrophyModuleLoader)
    TrophyAppearanceType AppearanceType = TrophyAppearanceType::Regular;

    using ModuleLoader::Load;
    void Load() override;
};

/// Shows the panel of a notification. `BundleObjectName` is the type of the notification.
class NotificationModuleLoader : public ModuleLoader {
    VANTREL_OBJECT(NotificationModuleLoader)
    using ModuleLoader::Load;
    void Load() override;
};

/// A loader that can change the size of the loaded content to its own size.
class UUIModuleLoader : public ModuleLoader {
    VANTREL_OBJECT(UUIModuleLoader)
    bool UpdateSize = false;
    bool PreserveModuleRation = false;

protected:
    void OnLoaded(const Link<SceneNode>& instance) override;
};

/// Keeps hidden views, so that they can be shown again faster.
class InstantiatedTemplatesPool : public Component {
    VANTREL_OBJECT(InstantiatedTemplatesPool)
    /// The parent of the hidden views. If null, the pool's own node becomes the parent.
    Link<SceneNode> TemplatesHolder;

    void Park(const String& key, const Link<SceneNode>& view);
    /// Removes a view from the pool and returns it. Returns null if the pool contains no view with this key. Update the
    /// bindings of the view after you have moved it to its new parent.
    Link<SceneNode> Take(const String& key);

private:
    Dictionary<String, List<Link<SceneNode>>> _parked = Dictionary<String, List<Link<SceneNode>>>::New();
};

}
