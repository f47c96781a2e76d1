"""The records of the authentication, the bundle service and the sign-in."""

from ..fields import Date, Double, Field, Flag, Int, List, Long, Map, Part, Record, String


class DeviceAuthState(Record):
    ClusterIdToBlock = Map("u", "ClusterBlock")
    CurrentClusterId = Int("c", optional=True)
    TransparentData = String("t")


class ClusterBlock(Record):
    Guest = Part("g", "DeviceUser")
    NonGuest = Part("n", "DeviceUser")
    ClusterHash = String("h")
    Cluster = Part("c", "GameCluster")
    TransparentData = String("t")


class DeviceUser(Record):
    Credentials = Part("c", "PrimaryCredentials")
    GlobalCredentials = Part("g", "GlobalAuthCredentials")
    FacebookCredentials = Part("f", "FacebookCredentials")
    ViberCredentials = Part("v", "ViberCredentials")
    GlobalCredentialsPortal = Part("gp", "GlobalAuthPortalCredentials")
    AppleCredentials = Part("a", "AppleCredentials")


class PrimaryCredentials(Record):
    Id = Long("i")
    AuthKey = String("a")


class GlobalAuthCredentials(Record):
    Email = String("e")
    Password = String("p")


class GlobalAuthPortalCredentials(Record):
    PortalAppId = Long("a")
    PortalToken = String("t")
    PortalLogin = String("l")


class FacebookCredentials(Record):
    UserId = String("i")
    AccessToken = String("a")


class ViberCredentials(Record):
    UserId = String("i")
    AccessToken = String("a")


class AppleCredentials(Record):
    PlayerId = String("p")
    IdToken = String("it")


class GameCluster(Record):
    Id = Int("i")
    Locale = String("c")
    SegmentAddresses = List("s", String(""))
    Details = Part("d", "ClusterDetails")


class ClusterDetails(Record):
    Population = Int("p")
    Locale = String("l")
    Name = String("n")


class ClientData(Record):
    Accounts = List("a", "AuthServerUserCredentials")
    LastSuccessfulLogins = List("l", "DeviceUser")
    ClientGuid = String("g")


class AuthServerUserCredentials(Record):
    SocialId = Long("i", optional=True)
    Email = String("e")
    Password = String("p")
    AuthSecurityKey = String("a")
    ClusterId = Int("s", optional=True)


class DeviceAuthActionResult(Record):
    AskQuestionParams = Part("q", "AskQuestionResultParams")


class AskQuestionResultParams(Record):
    Id = Int("i")
    SelectedOptionId = Int("s")
    TransparentData = String("p")


class AuthRequestDto(Record):
    always = ("AppId",)

    AppId = Int("a")
    ClientVersion = String("c")
    DeviceLocale = String("l")
    DeviceAuthState = Part("s", "DeviceAuthState")
    CurrentLoggedFbUser = Part("f", "FacebookCredentials")
    CurrentLoggedViberUser = Part("v", "ViberCredentials")
    ActionResults = List("r", "DeviceAuthActionResult")
    Value = Field("o")


class AuthenticateInput(Record):
    ExplicitLoginData = Part("ld", "ExplicitLoginData")
    ClientData = Part("d", "ClientData")
    DeviceData = Part("dd", "DeviceData")


class ConnectToGlobalIdInput(Record):
    CreateNewAccount = Flag("n")
    GlobalCredentials = Part("c", "GlobalAuthCredentials")


class SetAllowShowProfileInput(Record):
    AllowShow = Flag("a")


class ExplicitLoginData(Record):
    NewGuest = Flag("n")
    ClusterId = Int("c", optional=True)
    FacebookCredentials = Part("f", "FacebookCredentials")
    GlobalCredentials = Part("g", "GlobalAuthCredentials")
    ViberCredentials = Part("v", "ViberCredentials")
    GlobalCredentialsPortal = Part("gp", "GlobalAuthPortalCredentials")
    AppleCredentials = Part("a", "AppleCredentials")


class DeviceData(Record):
    always = ("DeviceType", "UseNewManifest")

    DeviceType = Int("ot")
    DeviceLocale = String("l")
    OperatingSystem = String("os")
    OsVersion = String("ov")
    Device = String("d")
    DeviceCodeName = String("dn")
    PushNotificationsToken = String("t")
    ApplicationClientName = String("bn")
    BuildTag = String("bt")
    BuildVersion = String("bv")
    AppClientVersion = String("cv")
    UseNewManifest = Flag("nm")
    ModelAndProduct = String("mp")
    ApiLevel = String("al")
    IncrementalVersion = String("iv")
    TexturesCompression = String("tc")
    AndroidId = String("an")
    VersionCode = String("vc")
    AdvertiserIdentifier = String("ai")
    VendorIdentifier = String("vi")


class NetworkConnectionDto(Record):
    AppId = Long("a")
    From = Int("f")
    RunOverSocialUserId = Long("o", optional=True)
    NetworkId = Int("n")
    FacebookId = String("k")


class GetManifestInput(Record):
    always = ("AppId",)

    AppId = Int("a")
    KnownHash = String("k")
    DeviceData = Part("d", "DeviceData")


class SignInDto(Record):
    always = ("SocialInvitationNetworkId", "ClientTimezoneOffset")

    UserSocialData = Part("s", "UserSocialData")
    FriendSocialIds = List("f", String(""))
    InvitedByUserSocialId = String("i")
    SocialInvitationNetworkId = Field("cn")
    UrlParams = String("l")
    ReferrerUrlParams = String("ref")
    ClientTimezoneOffset = Double("t")
    KnownStaticDataHashes = List("h", String(""))
    BundleName = String("bn")
    ClientInfo = Part("c", "ClientInfo")
    NetworkConnectionDto = Part("lnc", "NetworkConnectionDto")


class ClientInfo(Record):
    PlatformId = Field("i")
    PlatformVersion = String("v")
    DeviceName = String("n")
    DeviceCodeName = String("cn")
    DeviceAdvertisingId = String("a")
    DeviceLocale = String("l")
    CoresCount = Int("cc")
    CpuName = String("pn")
    GpuName = String("gn")
    GpuMemory = Int("gm")
    DeviceMemory = Int("dm")
    AnimationEnabled = Field("ab")
    HdEnabled = Field("hde")
    Fps = Int("fps")
    UserInfos = List("ui", "UserInfo")
    DeviceUniqueIdentifier = String("dui")
    ClientVersion = String("c")
    ClientRevision = Long("r")
    IntroSceneGroup = Int("wsg")
    InputUrl = String("url")
    NotificationTurnedOn = Flag("nt")
    ApplicationClientName = String("b")
    ScreenPixelsX = Int("x")
    ScreenPixelsY = Int("y")
    DPIX = Double("dx")
    DPIY = Double("dy")
    UserAgent = String("ua")


class UserInfo(Record):
    ClusterId = Int("c")
    UserSocialId = String("u")


class SignInResultDto2(Record):
    SignInResult = Part("l", "SignInResultDto")
    StaticData = Part("s", "StaticData")


class SignInResultDto(Record):
    RedirectionSegmentAddress = String("r")
    ServerAddresses = List("a", String(""))
    SessionId = String("k")
    LocaleName = String("c")
    StaticDataHash = String("s")
    SegmentId = Int("i")
    ServerTime = Date("t")
    RefreshTimeoutMs = Long("e")
    ChatUsersPerRadioRoom = Int("chu")
    ChatUsersPerRegionalRoom = Int("chr")
    ChatMaxMessagesPerRoom = Int("chm")
    AutoRefreshEnabled = Flag("auto")
    IsNewUser = Flag("n")
    FirstSignInToday = Flag("g")
    RegisteredToday = Flag("x")
    User = Part("u", "User")
    UserFriendIds = List("f", Long(""))
    UserNotes = List("o", "UserNote")
    SignInParameters = List("z", String(""))
    LastGlobalMessages = List("lm", "GlobalMessage")
    ServiceGlobalMessages = List("sgm", "GlobalMessage")
    LocationNotes = List("l", "LocationNote")
    AllianceNotes = List("y", "AllianceNote")
    ResurrectionPrices = Map("rp", Double(""))
    Quests = List("q", "Quest")
    ActiveStaticDiscounts = List("asd", Field(""))
    UpcomingStaticDiscounts = List("usd", Field(""))
    ActiveGeneralsEvents = List("age", Field(""))
    UpcomingGeneralsEvents = List("ug", Field(""))
    EngineProducts = List("up", "IapProduct")
    EngineBilling = Part("ub", "BillingSettings")
    LastClientVersion = Int("lv")
    IsPurchasedPackageForAtLeast20 = Flag("be")
    VipLevelUp = Flag("vl")
    VipActivated = Flag("va")
    AbTestGroupIds = List("j", Int(""))
    DynamicMinesConfiguration = Field("dmc")
    DynamicMineResourcesFactors = Part("dmr", "Resources")
    ReferralData = String("ref")
    ServerInfo = Part("si", "ServerInfo")
    AllianceCityEffectiveTechnologyLevelHistory = List("ctl", Field(""))
    UpcomingGlobalEventQuests = List("uge", Field(""))
    AllianceNormalizableData = Field("and")
    JournalLastClientRecordId = Long("lci", optional=True)
    OccupiedUserNotes = List("ou", Field(""))
    UserIP = String("ip")
    PromotionOffersPrices = Map("pop", Field(""))
    EngineClustersMap = String("ucm")
    ActiveSubscriptions = Map("su", "SubscriptionDto")
    SubscriptionExposureEnabled = Flag("se")


class ServerInfo(Record):
    SocialNetworkId = Int("si")
    AppId = Int("ai")
    ClusterGroup = Int("cg")
    AppKey = String("ak")


class IapProduct(Record):
    Id = Int("d")
    ReferenceName = String("n")
    ProductId = String("i")
    GoldMoney = Long("g")
    GoldMoneyBonus = Long("b")
    Topazes = Long("tp", optional=True)
    TopazesBonus = Long("tb", optional=True)
    Amount = Double("a")
    AmountOld = Double("ao")
    IsHidden = Flag("h")
    PurchaseTier = Int("p")
    Economy = Int("e")
    IsBestOffer = Flag("bo")
    IsPopularOffer = Flag("po")


class SubscriptionDto(Record):
    """A subscription that the player can buy."""

    Id = Int("id")
    IsActiveSubscription = Flag("as")
    PeriodInMonths = Int("pm")
    Type = Int("ty")
    BundleId = String("bi")
    Discount = Int("di", optional=True)
    Amounts = List("am", "SubscriptionsAmountDto")
    Prize = Part("ps", "SubscriptionPrizeDto")


class SubscriptionsAmountDto(Record):
    Amount = Double("a")
    Currency = String("c")


class SubscriptionPrizeDto(Record):
    """The prize for each period of a subscription."""

    InsuranceAmount = Double("InsuranceAmount")
    UserPrize = Part("UserPrize", "UserPrize")


class BillingSettings(Record):
    Google = Part("Google", "BillingPaymentSettings")
    Apple = Part("Apple", "BillingPaymentSettings")
    Editor = Part("Editor", "BillingPaymentSettings")


class BillingPaymentSettings(Record):
    StartUrl = String("Start")
    ProcessUrl = String("Process")
    CheckSubscriptionUrl = String("CheckSubscription")
    StartSubscriptionUrl = String("StartSubscription")
    ProcessSubscriptionUrl = String("ProcessSubscription")


class UnitSettings(Record):
    """The settings of marches and gems in the sign-in, as far as this server uses them."""

    UserDailyRobberyLimit = Double("r")
    NoviceProtectionEnabled = Flag("n")
    FastMovingBoost = Double("y")
    ReconMovingBoost = Double("v", optional=True)
    TroopsMovingBoost = Double("z", optional=True)
    MinutesMovingToMonster = Double("gm")
    InitialGemCount = Int("f")
    InitialGemSlots = List("os", Int(""))
    LowLevelGemsExtractEnabled = Flag("h")
    LowGemsExtractLevel = Int("lg")
    SectorTrapsPackLimit = Int("sp")


class ExternalSlotsSettings(Record):
    Enabled = Flag("e")
    SlotUnlockLevels = List("u", Int(""))
    SecondsMovingToSlot = Double("m")
    AdditionalSlotsCountLimit = Int("a")
    BuildingsSettings = Part("s", "ExternalBuildingsSettings")


class ExternalBuildingsSettings(Record):
    UpgradeBoostScrewsPricePerMinute = Double("u")
    MaxScrewsByCommandCenterLevel = List("m", Int(""))


class AuthResponseDto(Record):
    """The answer to a sign-in: a value, or the reason why there is none. Both can come with actions for the device."""

    Actions = List("a", "DeviceAuthAction")
    Fail = Part("f", "FailAuthExtResultDto")
    Value = Field("o")


class FailAuthExtResultDto(Record):
    Code = Int("c")
    Message = String("m")


class DeviceAuthAction(Record):
    Type = Int("t")
    ReplaceClusterBlockParams = Part("r", "ReplaceClusterBlockParams")
    ReplaceConnectionDataParams = Part("n", "ReplaceConnectionDataParams")
    SetClusterParams = Part("c", "SetClusterParams")


class ReplaceClusterBlockParams(Record):
    ClusterId = Int("c")
    ClusterBlock = Part("u", "ClusterBlock")


class ReplaceConnectionDataParams(Record):
    ClusterHash = String("h")
    Cluster = Part("d", "GameCluster")


class SetClusterParams(Record):
    ClusterId = Int("c")


class AuthenticateOutput(Record):
    Success = Part("s", "AuthenticateExtResultSuccessDto")
    Hint = Part("h", "AuthenticateExtResultHintDto")


class AuthenticateExtResultHintDto(Record):
    Email = String("e")


class AuthenticateExtResultSuccessDto(Record):
    always = ("UseSecureConnection", "DivisionByPlatformEnabled")

    SocialData = Part("sd", "UserSocialData")
    GameAuthKey = String("a")
    GameAuthSeed = String("s")
    UseSecureConnection = Flag("sc")
    DivisionByPlatformEnabled = Flag("tp")


class ConnectToGlobalIdOutput(Record):
    always = ("Confirmed",)

    Confirmed = Flag("c")


class ProcessActionOutput(Record):
    SequenceAction = Int("s")


class GetActionLinkInput(Record):
    Action = Int("a")
    Locale = String("c")


class SetFacebookInviterInput(Record):
    InviterId = String("r")


class SetFacebookInviterOutput(Record):
    InviterUserId = Long("i")


class IntroScreenData(Record):
    UsersCount = Int("u")


class FacebookIdsInput(Record):
    FacebookIds = List("f", Long(""))


class FacebookIdsOutput(Record):
    FacebookIdToSocialId = Map("f", List("", "ClusterUserId"))


class ClusterUserId(Record):
    SocialId = Long("i")
    Cluster = Int("c")
