#pragma once

#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"
#include "services/settings/ClientVersion.h"

namespace vantrel {

class Bundle;

/// Which content there is for one client version, and what of it must be there before play.
class Manifest : public Object {
    VANTREL_OBJECT(Manifest)
    String Version;
    String BundlesUrl;  // root address
    String UrlSuffix;   // of the device, in the bundles' file names
    String DefaultLocale;
    bool UseRequiredOnFirstLogin = false;
    List<Ref<Bundle>> Bundles;
    List<String> OptionalBundles;  // loaded once play has started
    List<String> RequiredBundles;  // loaded before

    /// A manifest with lists of its own that share the bundles.
    Ref<Manifest> Copy() const;
};

/// What a version changes against the one before it.
class ManifestDiff : public Object {
    VANTREL_OBJECT(ManifestDiff)
    String Version;
    String BundlesUrl;     // absent: no change
    String DefaultLocale;  // absent: no change
    bool UseRequiredOnFirstLogin = false;
    List<Ref<Bundle>> Bundles;  // added or changed
    List<String> DeletedBundles;
    List<String> AddedOptionalBundles;
    List<String> DeletedOptionalBundles;
    List<String> AddedRequiredBundles;
    List<String> DeletedRequiredBundles;

    /// Leads from one manifest to a later one.
    static Ref<ManifestDiff> Between(const Ref<Manifest>& older, const Ref<Manifest>& newer);
    /// This difference with a later change of the same version folded in.
    Ref<ManifestDiff> MergedWith(const ManifestDiff& newer) const;
    void ApplyTo(Manifest& manifest) const;
};

/// The manifests of all client versions: the lowest one's, and what each later one changes.
class VersionedManifest : public Manifest {
    VANTREL_OBJECT(VersionedManifest)

    /// Of the lowest version. Setting one that isn't a version throws.
    const String& BaseVersion() const noexcept { return Version; }
    void SetBaseVersion(String version);
    /// By version; their keys are written into them.
    const Dictionary<String, Ref<ManifestDiff>>& Diffs() const noexcept { return _diffs; }
    void SetDiffs(Dictionary<String, Ref<ManifestDiff>> diffs);

    /// Ascending.
    List<String> OrderedDiffVersions() const;
    /// The base version and then those of the differences.
    List<String> OrderedVersions() const;
    /// The manifest of a client version: this object itself when no difference applies. Absent for a bad version.
    Ref<Manifest> GetVersion(const String& version);
    Ref<Manifest> GetVersion(const ClientVersion& version);

    // Maintenance of the published file.

    /// Makes `manifest` the content of its version, in place of `oldVersion` when that is given.
    void AddDiff(const Ref<Manifest>& manifest, const String& oldVersion = nullptr);
    /// Renames a version, which has to stay between its neighbours. Gives the new one in full, or nothing.
    String ChangeVersion(const String& oldVersion, const String& newVersion);
    /// Makes the version of a difference the lowest one.
    bool RaiseBaseVersion(const String& version);
    bool RemoveLastVersion();
    /// Only the last one can be removed.
    bool RemoveVersion(const String& version);

private:
    Dictionary<String, Ref<ManifestDiff>> _diffs;
};

/// Answer of the bundle service.
class ManifestDto : public Object {
    VANTREL_OBJECT(ManifestDto)
    class DeviceInfo : public Object {
        VANTREL_OBJECT(DeviceInfo)
        String Suffix;
    };
    Ref<DeviceInfo> DeviceSpecificInfo;
    String ManifestSerialized;  // absent when the manifest with this hash is known
    String ManifestHash;
};

}
