#pragma once

#include <string_view>

#include "engine/EngineAsset.h"

/// \file
/// How a kind of asset is made of a file. In its source file, outside of functions:
///
///     VANTREL_ASSET_KIND(TextAsset, "txt", &TextAsset::FromFile)
///
/// `BuiltIn::Load<TextAsset>("Texts/Terms")` then finds "Texts/Terms.txt". Assets that are told by values need none:
/// any registered class of them can be written as "Materials/Water.yaml".

namespace vantrel {

struct AssetKind {
    const TypeInfo* Type;
    std::string_view Extension;
    /// On any thread. What it throws is logged with the file's name.
    Ref<EngineAsset> (*Make)(std::string_view data);
};

}

#define VANTREL_ASSET_KIND(Type, Extension, ...) VANTREL_ASSET_KIND_NUMBERED(__COUNTER__, Type, Extension, __VA_ARGS__)
#define VANTREL_ASSET_KIND_NUMBERED(Number, Type, Extension, ...) \
    VANTREL_ASSET_KIND_AT(Number, Type, Extension, __VA_ARGS__)
/// The linker gathers them from all sources.
#define VANTREL_ASSET_KIND_AT(Number, Type, Extension, ...)                                                        \
    static constexpr ::vantrel::AssetKind assetKind##Number = {&Type::ThisType, Extension, __VA_ARGS__};           \
    [[gnu::section("vantrel_assets"), gnu::used]] static const ::vantrel::AssetKind* const assetKindEntry##Number = \
        &assetKind##Number;
