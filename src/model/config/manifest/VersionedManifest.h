#pragma once

#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"
#include "services/settings/ClientVersion.h"

namespace vantrel {

class Bundle;

/// Lists the bundles that exist for one version of the client, and those that must be loaded before the game starts.
class Manifest : public Object {
    VANTREL_OBJECT(Manifest)
    String Version;
    String BundlesUrl;  // the address of the folder that contains the bundles
    String UrlSuffix;   // the part of the file names that depends on the device
    String DefaultLocale;
    bool UseRequiredOnFirstLogin = false;
    List<Ref<Bundle>> Bundles;
    List<String> OptionalBundles;  // loaded after the game has started
    List<String> RequiredBundles;  // loaded before the game starts

    /// Returns a copy with its own lists. The bundles themselves are shared.
    Ref<Manifest> Copy() const;
};

/// The changes between two versions of a manifest.
class ManifestDiff : public Object {
    VANTREL_OBJECT(ManifestDiff)
    String Version;
    String BundlesUrl;     // null if unchanged
    String DefaultLocale;  // null if unchanged
    bool UseRequiredOnFirstLogin = false;
    List<Ref<Bundle>> Bundles;  // added or changed bundles
    List<String> DeletedBundles;
    List<String> AddedOptionalBundles;
    List<String> DeletedOptionalBundles;
    List<String> AddedRequiredBundles;
    List<String> DeletedRequiredBundles;

    /// Returns the changes from an older to a newer manifest.
    static Ref<ManifestDiff> Between(const Ref<Manifest>& older, const Ref<Manifest>& newer);
    /// Returns these changes combined with the newer ones. `previous` is the manifest of the previous version. Throws
    /// if the changes belong to different versions of the client.
    Ref<ManifestDiff> MergedWith(const ManifestDiff& newer, const Manifest& previous) const;
    void ApplyTo(Manifest& manifest) const;
};

/// The manifests of all client versions. Stores the complete manifest of the lowest version, and the changes for each
/// later version.
class VersionedManifest : public Manifest {
    VANTREL_OBJECT(VersionedManifest)

    /// Returns the lowest version.
    const String& BaseVersion() const noexcept { return Version; }
    void SetBaseVersion(String version);
    /// Returns for each version its changes to the previous version. The lowest version has no changes.
    const Dictionary<String, Ref<ManifestDiff>>& Diffs() const noexcept { return _diffs; }
    void SetDiffs(Dictionary<String, Ref<ManifestDiff>> diffs);

    /// Returns the versions that Diffs() contains, in ascending order.
    List<String> OrderedDiffVersions() const;
    /// Returns all versions in ascending order, starting with the lowest one.
    List<String> OrderedVersions() const;
    /// Returns the manifest for a client version, or null if the text isn't a version. If this version has no changes
    /// to the lowest one, returns this object.
    Ref<Manifest> GetVersion(const String& version);
    Ref<Manifest> GetVersion(const ClientVersion& version);

    // The following functions are for editing the published file.

    /// Stores `manifest` under its version. If `oldVersion` isn't null, replaces that version.
    void AddDiff(const Ref<Manifest>& manifest, const String& oldVersion = nullptr);
    /// Renames a version. Returns the full text of the new version. Returns null, without changing anything, if this
    /// would change the order of the versions.
    String ChangeVersion(const String& oldVersion, const String& newVersion);
    /// Makes this version the lowest one, and removes all lower versions.
    bool RaiseBaseVersion(const String& version);
    bool RemoveLastVersion();
    /// Removes this version if it is the highest one. Otherwise, returns false and changes nothing.
    bool RemoveVersion(const String& version);

private:
    Dictionary<String, Ref<ManifestDiff>> _diffs;
};

/// The response of the bundle service.
class ManifestDto : public Object {
    VANTREL_OBJECT(ManifestDto)
    class DeviceInfo : public Object {
        VANTREL_OBJECT(DeviceInfo)
        String Suffix;
    };
    Ref<DeviceInfo> DeviceSpecificInfo;
    String ManifestSerialized;  // null if the client already has the manifest with this hash
    String ManifestHash;
};

}
