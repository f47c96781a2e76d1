#pragma once

#include <vector>

#include "base/List.h"
#include "base/String.h"
#include "engine/nodes/Link.h"

namespace vantrel {

class SceneNode;

/// An open scene. A `Link` to it reads as absent once it is closed.
class LoadedScene final : public Object {
    VANTREL_OBJECT(LoadedScene)
public:
    explicit LoadedScene(const String& name = {}, int32_t index = -1) : _name(name), _index(index) {}
    ~LoadedScene() override;

    const String& Name() const noexcept { return _name; }
    /// Its number in the list of scenes; -1 for those that aren't in it.
    int32_t Index() const noexcept { return _index; }
    /// The nodes at its top. A copy of the list.
    List<Link<SceneNode>> Roots() const;

private:
    friend class NodeTree;
    friend class SceneNode;

    String _name;
    int32_t _index;
    std::vector<Ref<SceneNode>> _roots;
};

}
