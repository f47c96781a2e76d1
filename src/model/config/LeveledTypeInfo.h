#pragma once

#include <cstdint>

#include "base/List.h"

namespace vantrel {

/// The part of a definition that has levels, as buildings, troops or skills do. Levels count from 1; level 0, which
/// isn't built or researched yet, has no record.
template <class Level>
class LeveledTypeInfo {
public:
    List<Ref<const Level>> LevelInfos;

    /// The record of a level; absent below 1 and above the last one, never the nearest instead.
    Ref<const Level> GetLevelInfo(int32_t level) const {
        return level >= 1 && level <= LevelsCount() ? LevelInfos[level - 1] : nullptr;
    }
    int32_t LevelsCount() const { return LevelInfos ? LevelInfos.Count() : 0; }
};

}
