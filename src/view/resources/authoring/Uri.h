#pragma once

#include "engine/nodes/SceneNode.h"

/// \file
/// One way to walk through folders with their files and through nodes with their components:
///
///     for (const auto& file : WithExtension(Recursive(AsDirectory(path)), {".png"})->Files()) ...

namespace vantrel {

/// A place in a tree: it has leaves, its files, and other places below it.
class IUri : public Interface {
public:
    virtual String Name() const = 0;
    /// Empty in a scene.
    virtual String Path() const = 0;
    /// Absent at the top.
    virtual Ref<IUri> Parent() const = 0;
    /// Listed anew each time, in the order of the tree; what can't be read throws.
    virtual List<Ref<IUri>> Files() const = 0;
    virtual List<Ref<IUri>> Directories() const = 0;

    // What it stands for, where that is one of these.
    virtual Link<SceneNode> AsNode() const { return nullptr; }
    virtual Link<Component> AsComponent() const { return nullptr; }
};

Ref<IUri> AsUri(const Link<SceneNode>& node);
Ref<IUri> AsDirectory(const String& path);
Ref<IUri> AsFile(const String& path);

/// The same place with all that is below it: its own files come first, its own directories last.
Ref<IUri> Recursive(const Ref<IUri>& uri);
/// The same place with the files that end so, as ".png".
Ref<IUri> WithExtension(const Ref<IUri>& uri, const List<String>& extensions);
/// The nearest first.
List<Ref<IUri>> Parents(const Ref<IUri>& uri);

}
