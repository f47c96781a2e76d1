#include "model/map/MapManager.h"

#include "base/Exception.h"
#include "base/Number.h"

namespace vantrel {

int32_t MapManager::ConvertPosToBlockPos(int32_t i, int32_t blockSize) { return FloorDivide(i, blockSize); }

Ref<MapRect> MapManager::ConvertRectToBlockRect(const MapRect& rect, int32_t blockSize) {
    return New<MapRect>(ConvertPosToBlockPos(rect.X1, blockSize), ConvertPosToBlockPos(rect.Y1, blockSize),
                        ConvertPosToBlockPos(rect.X2, blockSize), ConvertPosToBlockPos(rect.Y2, blockSize));
}

Ref<MapRect> MapManager::ConvertBlockToMapRect(const MapPos& block, int32_t blockSize) {
    const int32_t x = blockSize * block.X, y = blockSize * block.Y;
    return New<MapRect>(x, y, x + blockSize - 1, y + blockSize - 1);
}

List<Ref<MapPos>> MapManager::GetBlocks(const MapRect& rect, int32_t blockSize) {
    const auto blocks = ConvertRectToBlockRect(rect, blockSize);
    auto result = List<Ref<MapPos>>::New();
    for (int32_t x = blocks->X1; x <= blocks->X2; ++x)
        for (int32_t y = blocks->Y1; y <= blocks->Y2; ++y) result.Add(New<MapPos>(x, y));
    return result;
}

int32_t MapPosBlockExtensions::GetBlockId(int32_t x, int32_t y) {
    if (x > INT16_MAX || y > INT16_MAX) throw OverflowException("Arithmetic operation resulted in an overflow.");
    return x << 16 | (y & 0xFFFF);
}

Ref<MapPos> MapPosBlockExtensions::FromBlockId(int32_t id, int32_t blockSize) {
    return New<MapPos>(blockSize * (id >> 16), blockSize * static_cast<int16_t>(id));
}

}
