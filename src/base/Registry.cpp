#include "base/Registry.h"

// All registered constants are in the section `vantrel_registry` of the program. The linker defines these two symbols
// as its start and its end.
extern "C" const vantrel::RegistryEntry __start_vantrel_registry[], __stop_vantrel_registry[];

namespace vantrel {

std::vector<const void*> FindRegistered(const char* key) {
    std::vector<const void*> items;
    for (const auto* entry = __start_vantrel_registry; entry != __stop_vantrel_registry; ++entry)
        if (entry->Key == key) items.push_back(entry->Item);
    return items;
}

}
