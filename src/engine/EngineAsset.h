#pragma once

#include "base/String.h"
#include "engine/nodes/Link.h"

namespace vantrel {

/// Base of what nodes show and play without having it to themselves: sprites, materials, meshes, sounds. Made with
/// `New`, held by `Link`, and kept as long as something links to it. Copies of nodes share it.
class EngineAsset : public Object {
    VANTREL_OBJECT(EngineAsset)
public:
    explicit EngineAsset(const String& name = "") : _name(name) {}

    const String& Name() const noexcept { return _name; }
    void SetName(const String& name) { _name = name; }
    /// Frees its content now; every `Link` to it reads as absent.
    void Destroy();

protected:
    /// A text has set its fields.
    virtual void WhenRead() {}
    virtual void Free() {}

private:
    friend class TemplateReader;

    String _name;
};

}
