#include "model/market/BlackMarketWrapper.h"

#include "model/market/UserBlackMarketData.h"
#include "model/player/UserGameData.h"

namespace vantrel {

int32_t BlackMarketWrapperReadOnly::GetPackItemsCount(int32_t packType) const {
    const auto& data = GameData().BlackMarketData;
    return data && data->CountByBlackMarketPackType ? data->CountByBlackMarketPackType.GetValueOrDefault(packType) : 0;
}

}
