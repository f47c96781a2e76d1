#pragma once

#include "base/String.h"
#include "engine/nodes/Link.h"

namespace vantrel {

/// The base class of things that several nodes can share, such as sprites, materials, meshes and sounds. Create them
/// with `New` and refer to them with `Link`. An asset exists as long as there is a link to it. If a node is copied, the
/// copy uses the original's assets.
class EngineAsset : public Object {
    VANTREL_OBJECT(EngineAsset)
public:
    explicit EngineAsset(const String& name = "") : _name(name) {}

    const String& Name() const noexcept { return _name; }
    void SetName(const String& name) { _name = name; }
    /// Frees the content immediately. All links to the asset then become null.
    void Destroy();

protected:
    /// Called after the fields were read from a resource file.
    virtual void WhenRead() {}
    /// Called by Destroy(). Override it to free large content, such as the pixels of a texture.
    virtual void Free() {}

private:
    friend class TemplateReader;

    String _name;
};

}
