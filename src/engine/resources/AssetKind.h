#pragma once

#include <string_view>

#include "engine/EngineAsset.h"

/// \file
/// Defines how a type of asset is created from a file. Use the macro in a source file outside of functions:
///
///     VANTREL_ASSET_KIND(TextAsset, "txt", &TextAsset::FromFile)
///
/// `BuiltIn::Load<TextAsset>("Texts/Terms")` can then load "Texts/Terms.txt". Assets that only consist of fields don't
/// need this. They are written in a file such as "Materials/Water.yaml".

namespace vantrel {

struct AssetKind {
    const TypeInfo* Type;
    std::string_view Extension;
    /// Must be thread-safe. If it throws, the error is logged with the name of the file.
    Ref<EngineAsset> (*Make)(std::string_view data);
};

}

#define VANTREL_ASSET_KIND(Type, Extension, ...) VANTREL_ASSET_KIND_NUMBERED(__COUNTER__, Type, Extension, __VA_ARGS__)
#define VANTREL_ASSET_KIND_NUMBERED(Number, Type, Extension, ...) \
    VANTREL_ASSET_KIND_AT(Number, Type, Extension, __VA_ARGS__)
/// The linker collects the entries of all source files.
#define VANTREL_ASSET_KIND_AT(Number, Type, Extension, ...)                                                        \
    static constexpr ::vantrel::AssetKind assetKind##Number = {&Type::ThisType, Extension, __VA_ARGS__};           \
    [[gnu::section("vantrel_assets"), gnu::used]] static const ::vantrel::AssetKind* const assetKindEntry##Number = \
        &assetKind##Number;
