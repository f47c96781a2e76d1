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

/// The layers of the screen. Layers with higher numbers are drawn above the others.
VANTREL_ENUM(LayerId, int32_t, Ground = 0, Navigation = 1, Forms = 2, Notification = 3, Popups = 4, Wizard = 5,
             ModalPopups = 6, Alerts = 7, ErrorAlerts = 8, WaitingView = 9, Tooltips = 10)

/// Raised when the base or the map is no longer visible.
struct GlobalEventGroundLayerBecameInavtive {};

/// Marks the node of a scene that contains the layers.
class LayerManagerRoot : public Component {
    VANTREL_OBJECT(LayerManagerRoot)
    /// The screen size for which the templates are made.
    Vector2 ReferenceResolution{1080, 1920};
};

/// Marks a node that is part of a layer from the beginning, for example the base. The layer is visible while the node
/// is active.
class LayerElement : public Component {
    VANTREL_OBJECT(LayerElement)
    LayerId Layer = LayerId::Ground;

private:
    void WhenEnabled() override;
    void WhenDisabled() override;
};

/// Sets up the canvas of a view that is loaded into another view. The canvas has the size of the whole screen. The
/// camera of its layer draws it.
class CanvasLayerSetupProvider : public Component {
    VANTREL_OBJECT(CanvasLayerSetupProvider)
    bool UseRootResolution = true;

protected:
    void WhenStarted() override;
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
    /// These functions show or hide all layers below `id`. `ShowLower` also sets the number of open elements in the
    /// layer `id` to 0.
    void ShowLower(LayerId id);
    void HideLower(LayerId id);

    Link<SceneNode> GetLayerRoot(LayerId id) { return Layer(id).Root; }
    Link<Camera> GetLayerCamera(LayerId id) { return Layer(id).Cameras[0]; }
    Vector2 GetMainRootSize();
    /// Adds a copy of a template to the layer. The contexts of the copy aren't enabled yet.
    Link<SceneNode> AddObject(LayerId id, const SceneNode& prefab);

    // These functions count the open screens and popups of a layer.
    void AttachElementToLayer(LayerId id) { Count(id, 1); }
    /// Does nothing if the layers don't exist any more. When a scene closes, they may be destroyed before their
    /// screens.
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
