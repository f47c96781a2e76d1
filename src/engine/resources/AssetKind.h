#pragma once

#include <string>
#include <string_view>

#include "base/Registry.h"
#include "engine/EngineAsset.h"
#include "engine/resources/ResourceFolder.h"

/// \file
/// Defines how a type of asset is created from a file. Use the macro in a source file outside of functions:
///
///     VANTREL_ASSET_KIND(TextAsset, "txt", &TextAsset::FromFile)
///
/// `BuiltIn::Load<TextAsset>("Texts/Terms")` can then load "Texts/Terms.txt". Assets that only consist of fields don't
/// need this. They are written in a file such as "Materials/Water.yaml".

namespace vantrel {

/// A file from which an asset is created. An asset can keep this object to read the file again.
struct AssetFile {
    Ref<IResourceFolder> Folder;
    String Path;

    std::string Read() const { return Folder->Read(Path); }
};

struct AssetKind {
    const TypeInfo* Type;
    std::string_view Extension;
    /// Creates the asset. Must be thread-safe. If this function throws, the error is logged with the name of the file.
    Ref<EngineAsset> (*Make)(const AssetFile& file);
};

}

#define VANTREL_ASSET_KIND(Type, Extension, ...) \
    VANTREL_ASSET_KIND_AS(VANTREL_JOIN(assetKind, __COUNTER__), Type, Extension, __VA_ARGS__)
#define VANTREL_ASSET_KIND_AS(Constant, Type, Extension, ...)                                   \
    static constexpr ::vantrel::AssetKind Constant = {&Type::ThisType, Extension, __VA_ARGS__}; \
    VANTREL_REGISTER(Constant)
