#include "base/Registry.h"

// VANTREL_REGISTER puts an entry for each registered constant into the section `vantrel_registry` of the program. The
// linker defines these two symbols as the start and the end of the section.
extern "C" const vantrel::RegistryEntry __start_vantrel_registry[], __stop_vantrel_registry[];

namespace vantrel {

std::vector<const void*> FindRegistered(const char* key) {
    std::vector<const void*> items;
    for (const auto* entry = __start_vantrel_registry; entry != __stop_vantrel_registry; ++entry)
        if (entry->Key == key) items.push_back(entry->Item);
    return items;
}

}
