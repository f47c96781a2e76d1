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

/// What lies over what: the number is the order of drawing.
VANTREL_ENUM(LayerId, int32_t, Ground = 0, Navigation = 1, Forms = 2, Notification = 3, Popups = 4, Wizard = 5,
             ModalPopups = 6, Alerts = 7, ErrorAlerts = 8, WaitingView = 9, Tooltips = 10)

/// Nothing of the world below is to be seen any more.
struct GlobalEventGroundLayerBecameInavtive {};

/// The node of a scene that has its layers.
class LayerManagerRoot : public Component {
    VANTREL_OBJECT(LayerManagerRoot)
    /// The size for which templates are made.
    Vector2 ReferenceResolution{1080, 1920};
};

/// On something that a scene has on a layer from the beginning, as its world: the layer is shown while that is active.
class LayerElement : public Component {
    VANTREL_OBJECT(LayerElement)
    LayerId Layer = LayerId::Ground;

private:
    void WhenEnabled() override;
    void WhenDisabled() override;
};

/// The canvas of a view that is loaded into another one: drawn by the camera of its layer, as large as all screens.
class CanvasLayerSetupProvider : public Component {
    VANTREL_OBJECT(CanvasLayerSetupProvider)
    bool UseRootResolution = true;

protected:
    void WhenStarted() override;
};

/// The layers of the interface: each a node with its own camera, which is switched off while nothing is open there.
/// They are made when the first of them is needed, anew in each scene.
class LayerManager : public Object {
public:
    LayerManager();

    /// Something became visible on a layer, or nothing is any more.
    const EventNoExcept<LayerId, bool> LayerEnableChanged{"LayerManager.LayerEnableChanged"};

    void Show(LayerId id) { Apply(id, true); }
    void Hide(LayerId id) { Apply(id, false); }
    /// All below it, which itself is empty then.
    void ShowLower(LayerId id);
    void HideLower(LayerId id);

    Link<SceneNode> GetLayerRoot(LayerId id) { return Layer(id).Root; }
    Link<Camera> GetLayerCamera(LayerId id) { return Layer(id).Eyes[0]; }
    Vector2 GetMainRootSize();
    /// A live copy of a template on this layer. Its contexts aren't enabled yet.
    Link<SceneNode> AddObject(LayerId id, const SceneNode& prefab);

    // How many screens or popups are open there.
    void AttachElementToLayer(LayerId id) { Count(id, 1); }
    /// What closes together with the scene finds its layers gone.
    void DetachElementFromLayer(LayerId id) {
        if (_isBuilt) Count(id, -1);
    }
    void ClearLayer(LayerId id);
    bool IsAnyLayerActive(std::initializer_list<LayerId> ids) const;
    void Reset() noexcept { _isBuilt = false; }

private:
    struct LayerState {
        Link<SceneNode> Root;
        /// A scene may have several worlds there, each with its own camera. One at a time is active.
        List<Link<Camera>> Eyes;
        int32_t Elements = 0;
        std::optional<bool> Told;  // to those who want to know whether it is active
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
