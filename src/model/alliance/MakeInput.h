#pragma once

#include "base/Ref.h"

namespace vantrel {

/// A command's input: `MakeInput<RenameInput>([&](auto& input) { input.Name = name; })`.
template <class T, class Fill>
Ref<T> MakeInput(Fill fill) {
    const auto input = New<T>();
    fill(*input);
    return input;
}

}
