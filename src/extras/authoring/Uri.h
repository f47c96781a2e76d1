#pragma once

#include "engine/nodes/SceneNode.h"

/// \file
/// Functions that work on folders and files as well as on nodes and components:
///
///     for (const auto& file : WithExtension(Recursive(AsDirectory(path)), {".png"})->Files()) ...

namespace vantrel {

/// A folder, a file, a node or a component. Tools can search folders and nodes with the same functions, because a node
/// is treated like a folder: its components are its files, and its children are its directories.
class IUri : public Interface {
public:
    virtual String Name() const = 0;
    /// The path of the folder or file. Empty for nodes and components.
    virtual String Path() const = 0;
    /// The folder or node that contains this one. Null if there is none.
    virtual Ref<IUri> Parent() const = 0;
    // Files() and Directories() read the current state at each call. They throw if it can't be read.
    virtual List<Ref<IUri>> Files() const = 0;
    virtual List<Ref<IUri>> Directories() const = 0;

    // Returns the node or the component. Returns null if this is something else.
    virtual Link<SceneNode> AsNode() const { return nullptr; }
    virtual Link<Component> AsComponent() const { return nullptr; }
};

Ref<IUri> AsUri(const Link<SceneNode>& node);
Ref<IUri> AsDirectory(const String& path);
Ref<IUri> AsFile(const String& path);

/// Returns an `IUri` that lists not only the direct content of `uri`, but everything below it. `Files` lists the files
/// of a directory before those of its subdirectories. `Directories` lists a directory after its subdirectories.
Ref<IUri> Recursive(const Ref<IUri>& uri);
/// Returns an `IUri` that lists only those files of `uri` that have one of these extensions, for example ".png". It
/// lists all directories of `uri`.
Ref<IUri> WithExtension(const Ref<IUri>& uri, const List<String>& extensions);
/// Returns all folders or nodes above `uri`. The nearest one comes first.
List<Ref<IUri>> Parents(const Ref<IUri>& uri);

}
