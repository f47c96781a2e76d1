#pragma once

#include "base/List.h"
#include "base/String.h"

namespace vantrel {

/// Work on files that prepares content, made now and done later:
///
///     PipelineStepSequence({RemoveDirectory(out), CopyDirectory(art, out)})->Perform();
///
/// What fails throws an `IOException`; what was done before stays done.
class IPipelineStep : public Interface {
public:
    virtual void Perform() const = 0;
};

Ref<IPipelineStep> PipelineStepSequence(const List<Ref<IPipelineStep>>& steps);

// In the place of whatever stood there. The two may not lie within one another.
Ref<IPipelineStep> CopyDirectory(const String& from, const String& to);
Ref<IPipelineStep> MoveDirectory(const String& from, const String& to);
Ref<IPipelineStep> RemoveDirectory(const String& path);

// A missing file is none to copy. Copying replaces what stands there and needs its folder; moving makes the folder and
// throws if a file stands there.
Ref<IPipelineStep> CopyFile(const String& from, const String& to);
Ref<IPipelineStep> MoveFile(const String& from, const String& to);
// Pair by pair.
Ref<IPipelineStep> CopyFiles(const List<String>& from, const List<String>& to);
Ref<IPipelineStep> MoveFiles(const List<String>& from, const List<String>& to);

}
