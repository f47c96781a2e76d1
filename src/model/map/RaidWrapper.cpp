#include "model/map/RaidWrapper.h"

#include "model/map/UserRaidData.h"
#include "model/player/UserGameData.h"

namespace vantrel {

int32_t RaidWrapperReadOnly::MaxWonLevel() const {
    const auto& data = GameData().RaidData;
    return data ? data->MaxWonLevel : 0;
}

}
