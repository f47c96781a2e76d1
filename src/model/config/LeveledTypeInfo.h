#pragma once

#include <cstdint>

#include "base/List.h"

namespace vantrel {

/// Base class of type definitions that have levels, for example buildings, troops and skills. The first level is 1.
/// Objects with level 0 aren't built or researched yet.
template <class Level>
class LeveledTypeInfo {
public:
    List<Ref<const Level>> LevelInfos;

    /// Returns the configuration of a level, or null if there is no such level.
    Ref<const Level> GetLevelInfo(int32_t level) const {
        return level >= 1 && level <= LevelsCount() ? LevelInfos[level - 1] : nullptr;
    }
    int32_t LevelsCount() const { return LevelInfos ? LevelInfos.Count() : 0; }
};

}
