#pragma once

#include "view/resources/ContentRecords.h"
#include "view/resources/ModuleLoader.h"

namespace vantrel {

/// How a reward is shown.
VANTREL_ENUM(TrophyAppearanceType, int32_t,
    Regular = 0, Big = 1, Mini = 2, TournamentMini = 5, RegularIconOnly = 6, MiniIconOnly = 7)

/// The template for each kind of reward.
///
///     TrophiesMapper: {Map: {Troops: {Regular: !template Trophies/Troops}}}
class TrophiesMapper : public ContentRecord<TrophiesMapper> {
    VANTREL_OBJECT(TrophiesMapper)
    Dictionary<String, Dictionary<TrophyAppearanceType, Link<SceneNode>>> Map;

    /// Absent when there is none.
    Link<SceneNode> GetByType(const String& trophyType,
                              TrophyAppearanceType appearance = TrophyAppearanceType::Regular) const;
};

/// Shows the kind of reward that its `BundleObjectName` tells.
class UUITrophyModuleLoader : public ModuleLoader {
    VANTREL_OBJECT(UUITrophyModuleLoader)
    TrophyAppearanceType AppearanceType = TrophyAppearanceType::Regular;

    using ModuleLoader::Load;
    void Load() override;
};

/// Shows the panel of a kind of notification.
class NotificationModuleLoader : public ModuleLoader {
    VANTREL_OBJECT(NotificationModuleLoader)
    using ModuleLoader::Load;
    void Load() override;
};

/// Makes what it loads as large as itself.
class UUIModuleLoader : public ModuleLoader {
    VANTREL_OBJECT(UUIModuleLoader)
    bool UpdateSize = false;
    bool PreserveModuleRation = false;

protected:
    void OnLoaded(const Link<SceneNode>& instance) override;
};

/// Keeps views that were shown once, for the next who wants the same.
class InstantiatedTemplatesPool : public Component {
    VANTREL_OBJECT(InstantiatedTemplatesPool)
    /// Where they wait; its own node if absent.
    Link<SceneNode> TemplatesHolder;

    void Park(const String& key, const Link<SceneNode>& view);
    /// Absent when there is none. Its bindings look for their contexts anew, once it has its place.
    Link<SceneNode> Take(const String& key);

private:
    Dictionary<String, List<Link<SceneNode>>> _parked = Dictionary<String, List<Link<SceneNode>>>::New();
};

}
