"""The manifest of the downloadable bundles."""

from ..fields import Flag, Int, List, Map, Part, Record, String


class Asset(Record):
    Name = String("n")
    Type = Int("t")


class LocaleInfo(Record):
    Locale = String("l")
    Version = Int("v")


class Bundle(Record):
    Group = Int("g")
    Name = String("n")
    Version = Int("v")
    Priority = Int("p")
    Assets = List("a", "Asset")
    Locales = List("d", "LocaleInfo")
    ParentBundles = List("do", String(""))


class Diff(Record):
    BundlesUrl = String("u")
    DefaultLocale = String("l")
    UseRequiredOnFirstLogin = Flag("f")
    Bundles = List("b", "Bundle")
    DeletedBundles = List("d", String(""))
    AddedOptionalBundles = List("aob", String(""))
    DeletedOptionalBundles = List("dob", String(""))
    AddedRequiredBundles = List("arb", String(""))
    DeletedRequiredBundles = List("drb", String(""))


class VersionedManifest(Record):
    Version = String("v")
    BundlesUrl = String("u")
    DefaultLocale = String("l")
    UseRequiredOnFirstLogin = Flag("f")
    Bundles = List("b", "Bundle")
    OptionalBundles = List("p", String(""))
    RequiredBundles = List("r", String(""))
    Diffs = Map("d", "Diff", keys=str)


class EngineManifestDeviceInfo(Record):
    Suffix = String("s")


class ManifestDto(Record):
    DeviceSpecificInfo = Part("d", "EngineManifestDeviceInfo")
    ManifestSerialized = String("m")
    ManifestHash = String("h")
