#pragma once

#include <array>

#include "base/Enum.h"
#include "base/List.h"
#include "core/EventNoExcept.h"
#include "core/EventSubscriber.h"
#include "engine/math/Vector2.h"
#include "engine/nodes/Component.h"

namespace vantrel {

class Camera;

/// The layers of the screen, from back to front. For example, `Ground` contains the base and the map, `Forms` the
/// screens above them, and `Wizard` the popups of the tutorial.
VANTREL_ENUM(LayerId, int32_t, Ground = 0, Navigation = 1, Forms = 2, Notification = 3, Popups = 4, Wizard = 5,
             ModalPopups = 6, Alerts = 7, ErrorAlerts = 8, WaitingView = 9, Tooltips = 10)

/// Raised when the base or the map is no longer visible.
struct GlobalEventGroundLayerBecameInactive {};

/// Marks the node of a scene that contains the layers.
class LayerManagerRoot : public Component {
    VANTREL_OBJECT(LayerManagerRoot)
    /// The screen size for which the templates are made.
    Vector2 ReferenceResolution{1080, 1920};
};

/// Put this on a node that the scene file already contains, for example the base. While the node is active, it counts
/// as an element of the layer, so the camera of the layer is enabled.
class LayerElement : public Component {
    VANTREL_OBJECT(LayerElement)
    LayerId Layer = LayerId::Ground;

private:
    void WhenEnabled() override;
    void WhenDisabled() override;
};

/// Manages the layers. Each layer is a node with its own camera. The camera is disabled while the layer is empty. The
/// layers are created when the first one is needed, and again in each new scene.
class LayerManager : public Object {
public:
    LayerManager();

    /// Raised when a layer becomes visible or invisible.
    const EventNoExcept<LayerId, bool> LayerEnableChanged{"LayerManager.LayerEnableChanged"};

    void Show(LayerId id) { Apply(id, true); }
    void Hide(LayerId id) { Apply(id, false); }
    /// Shows all layers behind `id`. Call this when everything in the layer `id` closes. The layer then counts as
    /// empty.
    void ShowLower(LayerId id);
    /// Hides all layers behind `id`. Call this when a screen in the layer `id` covers them.
    void HideLower(LayerId id);

    Link<SceneNode> GetLayerRoot(LayerId id) { return Layer(id).Root; }
    Link<Camera> GetLayerCamera(LayerId id) { return Layer(id).Cameras[0]; }
    Vector2 GetMainRootSize();
    /// Adds a copy of a template to the layer. The context of the new screen or popup isn't enabled yet, because it
    /// first needs its state.
    Link<SceneNode> AddObject(LayerId id, const SceneNode& prefab);

    // The open screens and popups of a layer are counted, because an empty layer isn't drawn.
    void AttachElementToLayer(LayerId id) { Count(id, 1); }
    /// Call this when a screen or a popup closes. Does nothing after the scene was closed, because its layers no longer
    /// exist then.
    void DetachElementFromLayer(LayerId id) {
        if (_isBuilt) Count(id, -1);
    }
    void ClearLayer(LayerId id);
    bool IsAnyLayerActive(std::initializer_list<LayerId> ids) const;
    void Reset() noexcept { _isBuilt = false; }

private:
    struct LayerState {
        Link<SceneNode> Root;
        /// The cameras of the layer. There can be several, for example for the base and the map. Only one of them is
        /// active.
        List<Link<Camera>> Cameras;
        int32_t Elements = 0;
        std::optional<bool> ReportedActive;  // the last value that was reported to subscribers
    };

    LayerState& Layer(LayerId id);
    void Build();
    void Apply(LayerId id, bool active);
    void Count(LayerId id, int32_t change);
    void Changed(LayerId id, bool active);

    std::array<LayerState, 11> _layers;
    Link<LayerManagerRoot> _root;
    bool _isBuilt = false;
    EventSubscriber _subscriber;
};

}
