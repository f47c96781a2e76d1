#pragma once

#include "base/List.h"
#include "base/String.h"

namespace vantrel {

/// A step of a tool that prepares the files of the game, for example by copying a folder. Creating a step does nothing.
/// `Perform` does the work:
///
///     PipelineStepSequence({RemoveDirectory(out), CopyDirectory(art, out)})->Perform();
///
/// Throws an `IOException` if something fails. The changes of earlier steps then remain.
class IPipelineStep : public Interface {
public:
    virtual void Perform() const = 0;
};

Ref<IPipelineStep> PipelineStepSequence(const List<Ref<IPipelineStep>>& steps);

// `CopyDirectory` and `MoveDirectory` replace the target folder. Neither folder may lie inside the other.
Ref<IPipelineStep> CopyDirectory(const String& from, const String& to);
Ref<IPipelineStep> MoveDirectory(const String& from, const String& to);
Ref<IPipelineStep> RemoveDirectory(const String& path);

// `CopyFile` and `MoveFile` do nothing if the source file doesn't exist. `CopyFile` replaces the target file, whose
// folder must exist. `MoveFile` creates the folder and throws if the target file exists.
Ref<IPipelineStep> CopyFile(const String& from, const String& to);
Ref<IPipelineStep> MoveFile(const String& from, const String& to);
// `CopyFiles` and `MoveFiles` copy or move the first file of `from` to the first path of `to`, and so on.
Ref<IPipelineStep> CopyFiles(const List<String>& from, const List<String>& to);
Ref<IPipelineStep> MoveFiles(const List<String>& from, const List<String>& to);

}
