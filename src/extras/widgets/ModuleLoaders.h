#pragma once

#include "extras/resources/ModuleLoader.h"
#include "view/fx/Sounds.h"
#include "view/resources/ContentRecords.h"

namespace vantrel {

/// The size and the style in which a reward is shown. There is a template for each of them (`TrophiesMapper`).
VANTREL_ENUM(TrophyAppearanceType, int32_t,
    Regular = 0, Big = 1, Mini = 2, TournamentMini = 5, RegularIconOnly = 6, MiniIconOnly = 7)

/// Contains the templates that show rewards. The first key is the type of the reward, and the second key is its
/// appearance:
///
///     TrophiesMapper: {Map: {Troops: {Regular: !template Trophies/Troops}}}
class TrophiesMapper : public ContentRecord<TrophiesMapper> {
    VANTREL_OBJECT(TrophiesMapper)
    Dictionary<String, Dictionary<TrophyAppearanceType, Link<SceneNode>>> Map;

    /// Returns the template for a type of reward. Returns null if there is none.
    Link<SceneNode> GetByType(const String& trophyType,
                              TrophyAppearanceType appearance = TrophyAppearanceType::Regular) const;
};

/// Shows a reward with the template that `TrophiesMapper` contains for its type. Nothing is loaded from a bundle. The
/// inherited field `BundleObjectName` contains the type of the reward, for example "Troops".
class UUITrophyModuleLoader : public ModuleLoader {
    VANTREL_OBJECT(UUITrophyModuleLoader)
    TrophyAppearanceType AppearanceType = TrophyAppearanceType::Regular;

    using ModuleLoader::Load;
    void Load() override;
};

/// Shows the panel of a notification with the template that `NotificationsMapper` contains for its type. Nothing is
/// loaded from a bundle. The inherited field `BundleObjectName` contains the type of the notification.
class NotificationModuleLoader : public ModuleLoader {
    VANTREL_OBJECT(NotificationModuleLoader)
    using ModuleLoader::Load;
    void Load() override;
};

/// Like `ModuleLoader`, shows a copy of a template. With `UpdateSize`, this copy gets the size of the loader's node.
class UUIModuleLoader : public ModuleLoader {
    VANTREL_OBJECT(UUIModuleLoader)
    bool UpdateSize = false;
    bool PreserveModuleRatio = false;

protected:
    void OnLoaded(const Link<SceneNode>& instance) override;
};

/// A pool of hidden views. Showing a hidden view again is faster than creating a new one from its template. For
/// example, the map uses this for its objects.
class InstantiatedTemplatesPool : public Component {
    VANTREL_OBJECT(InstantiatedTemplatesPool)
    /// The parent of the hidden views. If null, the pool's own node becomes the parent.
    Link<SceneNode> TemplatesHolder;

    void Park(const String& key, const Link<SceneNode>& view);
    /// Removes a view from the pool and returns it. Returns null if the pool contains no view with this key. The view
    /// is still hidden and shows no data. So first move it to its new parent and activate it. Then call `UpdateContext`
    /// of its bindings, so that they find the new data.
    Link<SceneNode> Take(const String& key);

private:
    Dictionary<String, List<Link<SceneNode>>> _parked = Dictionary<String, List<Link<SceneNode>>>::New();
};

/// Loads a sound from a bundle and stores it in the component `PlaySound`. This component plays the sound, for example
/// after a tap. `BundleObjectName` is the name of a template with a `SoundAsset`.
class SoundAssetLoader : public BaseLoader {
    VANTREL_OBJECT(SoundAssetLoader)
    Link<vantrel::PlaySound> PlaySound;

    using BaseLoader::Load;
    void Load() override { TryLoadBundle(); }
    void Unload(bool) override { _sound = nullptr; }
    bool IsLoaded() const override { return static_cast<bool>(_sound); }

protected:
    bool CanGetBundleForObject(const String& name) const override;
    void GetOrWaitObject(const String& name) override;
    void UnsubscribeLoadingObject(const String& name) override;

private:
    void OnLoaded(const Link<SceneNode>& sound);

    Link<SceneNode> _sound;
};

}
