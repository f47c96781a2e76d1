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
    /// Merges a second diff into this one. This diff contains the changes from the manifest `previous` to the next
    /// client version. `newer` contains later changes to the manifest of that version. Returns the changes from
    /// `previous` to the final manifest. Throws if the two diffs belong to different client versions.
    Ref<ManifestDiff> MergedWith(const ManifestDiff& newer, const Manifest& previous) const;
    void ApplyTo(Manifest& manifest) const;
};

/// The manifests of all client versions. Stores the complete manifest of the lowest version. For each later version,
/// stores only the changes to the version before it.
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
    /// Returns the manifest for a client version, or null if the text isn't a version. For the lowest version, this
    /// returns the `VersionedManifest` itself, not a copy. Changes to the result then also change the
    /// `VersionedManifest`, so save it before.
    Ref<Manifest> GetVersion(const String& version);
    Ref<Manifest> GetVersion(const ClientVersion& version);

    // The following functions are for editing the published file.

    /// Stores `manifest` as the manifest of the client version `manifest->Version`. If this version already has a
    /// manifest, replaces it. To rename an existing version at the same time, pass its old number as `oldVersion`.
    void AddDiff(const Ref<Manifest>& manifest, const String& oldVersion = nullptr);
    /// Changes the number of a client version. Returns the new number with all three parts, for example "1.3.0" for
    /// "1.3". The new number must stay between those of the neighbouring versions. Otherwise, returns null and changes
    /// nothing.
    String ChangeVersion(const String& oldVersion, const String& newVersion);
    /// Removes all client versions below `version`, which becomes the lowest one. Returns false if `version` doesn't
    /// exist or already is the lowest one.
    bool RaiseBaseVersion(const String& version);
    bool RemoveLastVersion();
    /// Removes this version if it is the highest one. Otherwise, returns false and changes nothing.
    bool RemoveVersion(const String& version);

private:
    Dictionary<String, Ref<ManifestDiff>> _diffs;
};

/// The response to `GetManifestCmd`, which requests the manifest at each login.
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
