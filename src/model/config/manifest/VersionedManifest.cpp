#include "model/config/manifest/VersionedManifest.h"

#include "base/Exception.h"
#include "base/HashSet.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "model/config/manifest/Bundle.h"

namespace vantrel {

VANTREL_TYPE(Manifest, Object,
    FIELD(BundlesUrl, "u"),
    FIELD(DefaultLocale, "l"),
    FIELD(UseRequiredOnFirstLogin, "f"),
    FIELD(Bundles, "b"),
    FIELD(OptionalBundles, "p"),
    FIELD(RequiredBundles, "r"))
VANTREL_TYPE(ManifestDiff, Object,
    FIELD(BundlesUrl, "u"),
    FIELD(DefaultLocale, "l"),
    FIELD(UseRequiredOnFirstLogin, "f"),
    FIELD(Bundles, "b"),
    FIELD(DeletedBundles, "d"),
    FIELD(AddedOptionalBundles, "aob"),
    FIELD(DeletedOptionalBundles, "dob"),
    FIELD(AddedRequiredBundles, "arb"),
    FIELD(DeletedRequiredBundles, "drb"))
VANTREL_TYPE(VersionedManifest, Manifest,
    COMPUTED(BaseVersion, "v"),
    COMPUTED(Diffs, "d"))
VANTREL_TYPE(ManifestDto::DeviceInfo, Object,
    FIELD(Suffix, "s"))
VANTREL_TYPE(ManifestDto, Object,
    FIELD(DeviceSpecificInfo, "d"),
    FIELD(ManifestSerialized, "m"),
    FIELD(ManifestHash, "h"))

namespace {

template <class T>
List<T> CopyOrEmpty(const List<T>& list) {
    return list ? list.Clone() : List<T>::New();
}

/// Returns the names that aren't in `others`, without duplicates.
List<String> GetMissingNames(const List<String>& names, const List<String>& others) {
    return names.Distinct().Where([&](const String& name) { return !others.Contains(name); });
}

int32_t IndexByName(const List<Ref<Bundle>>& bundles, const String& name) {
    return bundles.FindIndex([&](const Ref<Bundle>& bundle) { return bundle->Name == name; });
}

/// Replaces the bundle with this name, or adds it at the end.
void AddOrReplace(List<Ref<Bundle>>& bundles, const Ref<Bundle>& bundle) {
    const int32_t index = IndexByName(bundles, bundle->Name);
    if (index < 0)
        bundles.Add(bundle);
    else
        bundles[index] = bundle;
}

void ApplyNames(List<String>& names, const List<String>& deleted, const List<String>& added) {
    if (deleted)
        for (const auto& name : deleted) names.Remove(name);
    if (added) names.AddRange(added);
}

/// Merges two successive changes of a list of names into one. `added` and `deleted` contain the first change, and
/// receive the merged one. `newAdded` and `newDeleted` contain the second change. If one change adds a name and the
/// other one deletes it, the two cancel each other out.
void MergeNames(List<String>& added, List<String>& deleted, const List<String>& newAdded,
                const List<String>& newDeleted) {
    const auto addedAndDeleted = added.Where([&](const String& name) { return newDeleted.Contains(name); });
    const auto deletedAndAdded = deleted.Where([&](const String& name) { return newAdded.Contains(name); });
    added.RemoveAll([&](const String& name) { return addedAndDeleted.Contains(name); });
    deleted.RemoveAll([&](const String& name) { return deletedAndAdded.Contains(name); });
    for (const auto& name : newAdded)
        if (!deletedAndAdded.Contains(name) && !added.Contains(name)) added.Add(name);
    for (const auto& name : newDeleted)
        if (!addedAndDeleted.Contains(name) && !deleted.Contains(name)) deleted.Add(name);
}

}

Ref<Manifest> Manifest::Copy() const {
    auto copy = New<Manifest>();
    copy->Version = Version;
    copy->BundlesUrl = BundlesUrl;
    copy->UrlSuffix = UrlSuffix;
    copy->DefaultLocale = DefaultLocale;
    copy->UseRequiredOnFirstLogin = UseRequiredOnFirstLogin;
    copy->Bundles = Bundles.ToList();
    copy->OptionalBundles = OptionalBundles.ToList();
    copy->RequiredBundles = RequiredBundles.ToList();
    return copy;
}

/// Changes `manifest` from the previous client version to the version of this diff. Null members of the diff change
/// nothing.
void ManifestDiff::ApplyTo(Manifest& manifest) const {
    manifest.Version = Version;
    manifest.UseRequiredOnFirstLogin = UseRequiredOnFirstLogin;
    if (!BundlesUrl.IsNull()) manifest.BundlesUrl = BundlesUrl;
    if (!DefaultLocale.IsNull()) manifest.DefaultLocale = DefaultLocale;
    if (DeletedBundles)
        for (const auto& name : DeletedBundles)
            if (const int32_t index = IndexByName(manifest.Bundles, name); index >= 0) manifest.Bundles.RemoveAt(index);
    if (Bundles)
        for (const auto& bundle : Bundles) AddOrReplace(manifest.Bundles, bundle);
    ApplyNames(manifest.OptionalBundles, DeletedOptionalBundles, AddedOptionalBundles);
    ApplyNames(manifest.RequiredBundles, DeletedRequiredBundles, AddedRequiredBundles);
}

/// `Bundles` contains the new and the changed bundles.
Ref<ManifestDiff> ManifestDiff::Between(const Ref<Manifest>& older, const Ref<Manifest>& newer) {
    if (!older || !newer) throw ArgumentException(Format("{0} manifest is NULL", older ? "New" : "Old"));
    if (ClientVersion::Parse(older->Version) > ClientVersion::Parse(newer->Version))
        throw ArgumentException("Old manifest have greater version than new manifest!");
    auto diff = New<ManifestDiff>();
    diff->Version = newer->Version;
    if (older->BundlesUrl != newer->BundlesUrl) diff->BundlesUrl = newer->BundlesUrl;
    if (older->DefaultLocale != newer->DefaultLocale) diff->DefaultLocale = newer->DefaultLocale;
    diff->UseRequiredOnFirstLogin = newer->UseRequiredOnFirstLogin;
    diff->DeletedBundles =
        older->Bundles.Distinct()
            .Where([&](const Ref<Bundle>& bundle) { return IndexByName(newer->Bundles, bundle->Name) < 0; })
            .Select(&Bundle::Name);
    diff->Bundles = newer->Bundles.Where([&](const Ref<Bundle>& bundle) {
        const int32_t oldIndex = IndexByName(older->Bundles, bundle->Name);
        return oldIndex < 0 || !AreEqual(older->Bundles[oldIndex], bundle);
    });
    diff->AddedOptionalBundles = GetMissingNames(newer->OptionalBundles, older->OptionalBundles);
    diff->DeletedOptionalBundles = GetMissingNames(older->OptionalBundles, newer->OptionalBundles);
    diff->AddedRequiredBundles = GetMissingNames(newer->RequiredBundles, older->RequiredBundles);
    diff->DeletedRequiredBundles = GetMissingNames(older->RequiredBundles, newer->RequiredBundles);
    return diff;
}

Ref<ManifestDiff> ManifestDiff::MergedWith(const ManifestDiff& newer, const Manifest& previous) const {
    if (ClientVersion::Parse(Version) != ClientVersion::Parse(newer.Version))
        throw ArgumentException("Invalid diff version! Diffs' version must be equal.");
    auto merged = New<ManifestDiff>();
    merged->Version = Version;
    merged->BundlesUrl = newer.BundlesUrl.IsNull() ? BundlesUrl : newer.BundlesUrl;
    merged->DefaultLocale = newer.DefaultLocale.IsNull() ? DefaultLocale : newer.DefaultLocale;
    merged->UseRequiredOnFirstLogin = newer.UseRequiredOnFirstLogin;
    merged->Bundles = CopyOrEmpty(Bundles);
    merged->DeletedBundles = CopyOrEmpty(DeletedBundles);

    // First remove the changes that `newer` reverses. For example, if this diff adds a bundle and `newer` deletes it,
    // the merged diff must not add it.
    merged->Bundles.RemoveAll([&](const Ref<Bundle>& bundle) { return newer.DeletedBundles.Contains(bundle->Name); });
    merged->DeletedBundles.RemoveAll([&](const String& name) { return IndexByName(newer.Bundles, name) >= 0; });
    // Then add the changes of `newer`. A bundle that `previous` doesn't contain needn't be deleted: it was added by
    // this diff, and this addition has just been removed.
    for (const auto& name : newer.DeletedBundles)
        if (IndexByName(previous.Bundles, name) >= 0 && !merged->DeletedBundles.Contains(name))
            merged->DeletedBundles.Add(name);
    for (const auto& bundle : newer.Bundles) AddOrReplace(merged->Bundles, bundle);

    merged->AddedOptionalBundles = CopyOrEmpty(AddedOptionalBundles);
    merged->DeletedOptionalBundles = CopyOrEmpty(DeletedOptionalBundles);
    MergeNames(merged->AddedOptionalBundles, merged->DeletedOptionalBundles, newer.AddedOptionalBundles,
               newer.DeletedOptionalBundles);
    merged->AddedRequiredBundles = CopyOrEmpty(AddedRequiredBundles);
    merged->DeletedRequiredBundles = CopyOrEmpty(DeletedRequiredBundles);
    MergeNames(merged->AddedRequiredBundles, merged->DeletedRequiredBundles, newer.AddedRequiredBundles,
               newer.DeletedRequiredBundles);
    return merged;
}

void VersionedManifest::SetBaseVersion(String version) {
    if (!version.IsNull()) ClientVersion::Parse(version);
    Version = std::move(version);
}

void VersionedManifest::SetDiffs(Dictionary<String, Ref<ManifestDiff>> diffs) {
    if (diffs)
        for (const auto& [version, diff] : diffs) diff->Version = version;
    _diffs = std::move(diffs);
}

List<String> VersionedManifest::OrderedDiffVersions() const {
    if (!_diffs) return List<String>::New();
    return _diffs.Keys().OrderBy([](const String& version) { return ClientVersion::Parse(version); });
}

List<String> VersionedManifest::OrderedVersions() const {
    auto versions = OrderedDiffVersions();
    versions.Insert(0, Version);
    return versions;
}

Ref<Manifest> VersionedManifest::GetVersion(const String& version) {
    const auto parsed = ClientVersion::TryParse(version);
    return parsed ? GetVersion(*parsed) : nullptr;
}

Ref<Manifest> VersionedManifest::GetVersion(const ClientVersion& version) {
    if (_diffs.IsNullOrEmpty() || ClientVersion::Parse(Version) >= version) return this;
    auto manifest = Copy();
    for (const auto& key : OrderedDiffVersions())
        if (ClientVersion::Parse(key) <= version) _diffs[key]->ApplyTo(*manifest);
    return manifest;
}

/// The lowest version is stored completely. Each other version is stored as a diff to the previous one.
void VersionedManifest::AddDiff(const Ref<Manifest>& manifest, const String& oldVersion) {
    if (!manifest) throw ArgumentNullException("Manifest is NULL!");
    manifest->Version = ClientVersion::Parse(manifest->Version).FullStringVersion();
    auto targetVersion = ClientVersion::Parse(oldVersion.IsNull() ? manifest->Version : oldVersion);
    const auto findKey = [this](const ClientVersion& version) {
        return OrderedVersions().FirstOrDefault(
            [&](const String& knownVersion) { return ClientVersion::Parse(knownVersion) == version; });
    };
    // Compare parsed versions, because "1.2" and "1.2.0" are the same version but different keys of `_diffs`. The key
    // is null if the version is new.
    auto key = findKey(targetVersion);
    const bool isRenamed = targetVersion != ClientVersion::Parse(manifest->Version);
    if (isRenamed) {
        if (key.IsNull()) throw ArgumentException("Have no reason change version that isn't contains!");
        key = ChangeVersion(key, manifest->Version);
        if (key.IsNull()) throw ArgumentException("Can't change diff version!");
        targetVersion = ClientVersion::Parse(key);
    }
    const auto baseVersion = ClientVersion::Parse(Version);
    if (targetVersion < baseVersion)
        throw ArgumentException("Invalid manifest version! Manifest version can't be less than lowest version.");
    // Usually, GetVersion() returns the old manifest of this version. If the version is new, it returns the manifest of
    // the previous version, so `changes` is the complete diff.
    const auto changes = ManifestDiff::Between(GetVersion(targetVersion), manifest);
    if (targetVersion == baseVersion) return changes->ApplyTo(*this);
    if (!_diffs) _diffs = Dictionary<String, Ref<ManifestDiff>>::New();
    if (key.IsNull()) return _diffs.Add(manifest->Version, changes);
    // The version already has a diff to the previous version, so merge `changes` into this diff.
    const auto versions = OrderedVersions();
    const auto previous = GetVersion(versions[versions.IndexOf(key) - 1]);
    _diffs.Set(key, _diffs[key]->MergedWith(*changes, *previous));
}

String VersionedManifest::ChangeVersion(const String& oldVersion, const String& newVersion) {
    if (oldVersion.IsNull() || newVersion.IsNull()) return nullptr;
    const auto oldParsed = ClientVersion::Parse(oldVersion), newParsed = ClientVersion::Parse(newVersion);
    if (oldParsed == newParsed) return oldVersion;
    String key;
    for (const auto& knownVersion : OrderedVersions()) {
        const auto version = ClientVersion::Parse(knownVersion);
        if (version == oldParsed) key = knownVersion;
        // The order of the versions must not change, because each version stores only its changes to the previous one.
        const bool changesOrder = version != oldParsed && (version < oldParsed) != (version < newParsed);
        if (changesOrder) return nullptr;
        if (version == newParsed) return nullptr;
    }
    if (key.IsNull()) return nullptr;
    const String newFullVersion = newParsed.FullStringVersion();
    if (key == Version) {
        Version = newFullVersion;
    } else {
        const auto diff = _diffs[key];
        diff->Version = newFullVersion;
        _diffs.Remove(key);
        _diffs.Set(newFullVersion, diff);
    }
    return newFullVersion;
}

/// The lowest manifest is stored completely, so this applies the diffs up to `version` to it.
bool VersionedManifest::RaiseBaseVersion(const String& version) {
    const auto target = ClientVersion::TryParse(version);
    if (!target || *target == ClientVersion::Parse(Version)) return false;
    const auto versions = OrderedDiffVersions();
    if (!versions.Any([&](const String& key) { return ClientVersion::Parse(key) == *target; })) return false;
    for (const auto& key : versions) {
        if (ClientVersion::Parse(key) > *target) break;
        _diffs[key]->ApplyTo(*this);
        _diffs.Remove(key);
    }
    Version = version;
    return true;
}

bool VersionedManifest::RemoveLastVersion() {
    const auto versions = OrderedDiffVersions();
    return versions.Count() > 0 && _diffs.Remove(versions.Last());
}

bool VersionedManifest::RemoveVersion(const String& version) {
    const auto versions = OrderedDiffVersions();
    return versions.Count() > 0 && ClientVersion::Parse(versions.Last()) == ClientVersion::Parse(version) &&
           RemoveLastVersion();
}

}
