#include "model/map/TroopsWrapper.h"

#include "model/sector/TroopsFactoryWrapper.h"

namespace vantrel {

void TroopsWrapperReadOnly::SetUp() { _factory = New<TroopsFactoryWrapper>(Owner()); }

TroopsFactoryWrapperReadOnly& TroopsWrapperReadOnly::Factory() const { return *_factory; }

}
