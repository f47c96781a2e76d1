/*
 * Keeps only the properties that its paths lead to, so positions in Found() can differ from those
 * in `Paths`.
 */
#include "view/binding/ChoiceBindings.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(PropertyBinding, Binding)
VANTREL_TYPE(MultiPropertiesBinding, MultiBinding)

void MultiPropertiesBinding::Bind() {
    if (!Paths) return;
    for (const auto& path : Paths)
        if (auto property = Follow(path)) _properties.push_back(std::move(property));
}

}
