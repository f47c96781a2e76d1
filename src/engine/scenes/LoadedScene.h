#pragma once

#include <vector>

#include "base/List.h"
#include "base/String.h"
#include "engine/nodes/Link.h"

namespace vantrel {

class SceneNode;

/// An open scene. Links to it become null when it is closed.
class LoadedScene final : public Object {
    VANTREL_OBJECT(LoadedScene)
public:
    explicit LoadedScene(const String& name = {}, int32_t index = -1) : _name(name), _index(index) {}
    ~LoadedScene() override;

    const String& Name() const noexcept { return _name; }
    /// The index of the scene in "Scenes/Order.txt". -1 if the file doesn't contain it.
    int32_t Index() const noexcept { return _index; }
    /// Returns a copy of the list of root nodes.
    List<Link<SceneNode>> Roots() const;

private:
    friend class NodeTree;
    friend class SceneNode;

    String _name;
    int32_t _index;
    std::vector<Ref<SceneNode>> _roots;
};

}
