#include "model/market/UserPromotionWrapper.h"

#include "base/GetOrCreate.h"
#include "core/AppModel.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/PromotionContentManager.h"
#include "model/market/PromotionOfferManager.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/UnitedPrize.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserPromotionOfferData.h"
#include "model/market/UserPromotionOfferExtensions.h"
#include "model/player/GameSettingsWrapper.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserPrize.h"
#include "model/player/UserWrapper.h"
#include "model/quests/QuestCommands.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/settings/FeatureSettings.h"
#include "net/ServerTimeManager.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

VANTREL_USER_PART(UserPromotionWrapper, UserPromotionOfferData, "po")

using Extensions = UserPromotionOfferExtensions;

static constexpr TimeSpan ContentRequestTimeout(5 * TimeSpan::TicksPerSecond);

static DateTime Now() { return AppModel::ServerTime().UtcNow(); }

UserPromotionWrapper::Offers UserPromotionWrapper::GetPromotions() const {
    const auto& data = GameData().Get<UserPromotionOfferData>();
    return data && data->PromotionOffers ? data->PromotionOffers : Offers::New();
}

Ref<UserPromotionOffer> UserPromotionWrapper::GetOffer(int64_t offerId) const {
    return GetPromotions().FirstOrDefault([&](const auto& offer) { return offer->OfferId == offerId; });
}

UserPromotionWrapper::Offers UserPromotionWrapper::GetActivePromotions(const Filter& filter) const {
    return GetPromotions().Where([&](const auto& offer) {
        return offer->TypeId != PromotionOfferTypeId::FreeGift && offer->IsActive() && (!filter || filter(*offer));
    });
}

UserPromotionWrapper::Offers UserPromotionWrapper::GetActivePromotions(PromotionOfferTypeId typeId,
                                                                       const Filter& filter) const {
    return GetPromotions().Where([&](const auto& offer) {
        return offer->TypeId == typeId && offer->IsActive() && (!filter || filter(*offer));
    });
}

Ref<UserPromotionOffer> UserPromotionWrapper::GetFirstBoughtOffer() const {
    return GetPromotions().FirstOrDefault(&UserPromotionOffer::ShowPurchaseDetails);
}

/// Returns true if screens show the offer. Most offers disappear after their purchase. But a retention pack then gives
/// one prize a day, so it stays visible until the player has taken all its prizes.
static bool IsShown(const UserPromotionOffer& offer) {
    return offer.IsActive() || (offer.TypeId == PromotionOfferTypeId::RetentionPack &&
                                offer.StateId == PromotionOfferStateId::Bought);
}

UserPromotionWrapper::Offers UserPromotionWrapper::GetRetentionPromotions(const Filter& filter) const {
    return GetPromotions().Where([&](const auto& offer) {
        return offer->TypeId == PromotionOfferTypeId::RetentionPack && IsShown(*offer) && (!filter || filter(*offer));
    });
}

UserPromotionWrapper::Offers UserPromotionWrapper::GetFreeRetentionPromotions(const Filter& filter) const {
    return GetRetentionPromotions(filter).Where([](const auto& offer) { return !offer->PriceId; });
}

bool UserPromotionWrapper::HasActiveRetentionPack(const Filter& filter) const {
    return GetRetentionPromotions(filter).Any(
        [](const auto& offer) { return offer->PriceId && offer->StateId != PromotionOfferStateId::Bought; });
}

bool UserPromotionWrapper::HasActiveRetentionPackPrize() const {
    return GetRetentionPromotions().Any([](const auto& offer) { return !!GetRetentionPackCurrentDayPrize(*offer); });
}

Ref<UnitedPrize> UserPromotionWrapper::GetRetentionPackCustomDayUnitedPrize(const UserPromotionOffer& offer,
                                                                            int32_t dayNumber) {
    return offer.Prizes && dayNumber < offer.Prizes.Count() ? offer.Prizes[dayNumber] : nullptr;
}

Ref<UserPrize> UserPromotionWrapper::GetRetentionPackCustomDayPrize(const UserPromotionOffer& offer,
                                                                    int32_t dayNumber) {
    const auto prize = GetRetentionPackCustomDayUnitedPrize(offer, dayNumber);
    return prize ? prize->ToUserPrize() : nullptr;
}

Ref<UserPrize> UserPromotionWrapper::GetRetentionPackCurrentDayPrize(const UserPromotionOffer& offer) {
    if (offer.StateId != PromotionOfferStateId::Bought) return nullptr;
    const auto dates = offer.RetentionData ? offer.RetentionData->PrizeReceivedDates : nullptr;
    if (dates.IsNullOrEmpty()) return GetRetentionPackCustomDayPrize(offer, 0);
    return dates.Last().Date() < Now().Date() ? GetRetentionPackCustomDayPrize(offer, dates.Count()) : nullptr;
}

/// A retention pack gives one prize a day. For example, if the player has taken prize 0 today, prize 1 is available
/// tomorrow, and prize 2 a day later.
std::optional<TimeSpan> UserPromotionWrapper::GetPrizeAvailabilityTime(
    const Ref<UserPromotionOfferRetentionData>& retentionData, int32_t dayNumber) const {
    const auto dates = retentionData ? retentionData->PrizeReceivedDates : nullptr;
    if (!dates || dayNumber < dates.Count()) return std::nullopt;
    const auto today = GameData().NormalizationTime.Date();
    // The player gets one prize a day, so the next one comes tomorrow if today's prize was taken.
    const bool isTodaysPrizeTaken = dates.Count() > 0 && dates.Last().Date() >= today;
    const DateTime dayOfNextPrize = isTodaysPrizeTaken ? today.AddDays(1) : today;
    const int32_t prizesToTakeBefore = dayNumber - dates.Count();
    return dayOfNextPrize.AddDays(prizesToTakeBefore) - Now();
}

/// Returns the first of `ids` that the prize contains, or an empty value if there is none. An id can be that of an item
/// or of a skin. A prize contains a skin if one of its items gives this skin to the player's base.
static std::optional<int32_t> FindItem(const Ref<UnitedPrize>& prize, const List<int32_t>& ids) {
    const auto contents = prize && !ids.IsNullOrEmpty() ? prize->ToUserPrize() : nullptr;
    if (!contents) return std::nullopt;
    for (const int32_t id : ids)
        if (contents->ContainBlackMarketItem(id) || contents->ContainsSkinInBlackMarketItems(id)) return id;
    return std::nullopt;
}

/// Returns the first of `ids` that the offer contains, or an empty value if there is none. Most offers have one prize.
/// Others give a prize on each of several days, so they have a list of prizes.
static std::optional<int32_t> FindItem(const UserPromotionOffer& offer, const List<int32_t>& ids) {
    if (offer.Prize) return FindItem(offer.Prize, ids);
    if (offer.Prizes)
        for (const auto& prize : offer.Prizes)
            if (const auto id = FindItem(prize, ids)) return id;
    return std::nullopt;
}

static List<Ref<UserPromotionOffer>> ByTab(const List<Ref<UserPromotionOffer>>& offers) {
    return offers.OrderBy([](const auto& offer) { return Extensions::GetTabIndex(*offer); });
}

Ref<UserPromotionOffer> UserPromotionWrapper::GetOfferWithBmi(const List<int32_t>& blackMarketItems,
                                                              const Filter& filter) const {
    return ByTab(GetActivePromotions(filter)).FirstOrDefault([&](const auto& offer) {
        return offer->PriceId && FindItem(*offer, blackMarketItems);
    });
}

Ref<UserPromotionOffer> UserPromotionWrapper::GetOfferWithBmi(int32_t blackMarketItemId, const Filter& filter) const {
    return GetOfferWithBmi(List<int32_t>{blackMarketItemId}, filter);
}

Ref<UserPromotionOffer> UserPromotionWrapper::GetOfferWithBmi(const List<int32_t>& blackMarketItems,
                                                              std::optional<int32_t>& itemId,
                                                              const Filter& filter) const {
    return GetActivePromotions(filter).FirstOrDefault(
        [&](const auto& offer) { return (itemId = FindItem(*offer, blackMarketItems)).has_value(); });
}

std::optional<int32_t> UserPromotionWrapper::GetPromotionIntersectionItem(const List<int32_t>& blackMarketItems,
                                                                          const Filter& filter) const {
    for (const auto& offer : ByTab(GetActivePromotions(filter)))
        if (const auto id = FindItem(*offer, blackMarketItems)) return id;
    return std::nullopt;
}

std::optional<int32_t> UserPromotionWrapper::GetFreeRetentionIntersectionItem(
    const List<int32_t>& blackMarketItems) const {
    for (const auto& offer : GetFreeRetentionPromotions())
        if (const auto id = FindItem(*offer, blackMarketItems)) return id;
    return std::nullopt;
}

Ref<UserPromotionOffer> UserPromotionWrapper::GetPromotionIntersectionTroops(const List<int32_t>& troopsIds,
                                                                             const Filter& filter) const {
    return ByTab(GetActivePromotions(filter)).FirstOrDefault([&](const auto& offer) {
        return offer->Prize && offer->Prize->ToUserPrize()->ContainsTroops(troopsIds);
    });
}

void UserPromotionWrapper::MarkOfferAsRead(int64_t offerId) {
    const auto offer = GetOffer(offerId);
    if (offer && offer->StateId == PromotionOfferStateId::New) offer->StateId = PromotionOfferStateId::IsRead;
}

void UserPromotionWrapper::MarkOffer(int64_t offerId, PromotionOfferStateId state) {
    if (state != PromotionOfferStateId::IsRead && state != PromotionOfferStateId::ClickedBuy) return;
    const auto offer = GetOffer(offerId);
    if (offer && offer->StateId < PromotionOfferStateId::Closed) offer->StateId = state;
}

void UserPromotionWrapper::MarkOfferPurchaseAsRead(int64_t offerId) {
    if (const auto offer = GetOffer(offerId)) offer->ShowPurchaseDetails = false;
}

/// Adds a retention pack to the player's list of completed packs. Call this after the player has taken the last prize
/// of the pack.
static void AddCompletedPack(UserPromotionOfferData& data, int32_t packId) {
    auto& completedOffers = data.CompletedOffersByTypeId;
    if (!completedOffers) completedOffers = Dictionary<int32_t, List<int32_t>>::New();
    GetOrCreate(completedOffers, static_cast<int32_t>(PromotionOfferTypeId::RetentionPack)).Add(packId);
}

void UserPromotionWrapper::GiveRetentionPackPrize(int64_t offerId, const UserPrize& givenPrize) {
    const auto offer = GetOffer(offerId);
    if (!offer || !offer->RetentionData || offer->RetentionData->Closed) return;
    Owner().Shop().GivePrize(givenPrize);
    auto& data = *offer->RetentionData;
    if (!data.PrizeReceivedDates) data.PrizeReceivedDates = List<DateTime>::New();
    data.PrizeReceivedDates.Add(Now().Date());
    const bool isLastPrize = !offer->Prizes || data.PrizeReceivedDates.Count() >= offer->Prizes.Count();
    if (isLastPrize) {
        data.Closed = true;
        offer->StateId = PromotionOfferStateId::Closed;
        AddCompletedPack(*GameData().Get<UserPromotionOfferData>(), data.RetentionPackageId);
    }
    OnChanged.Enqueue();
}

void UserPromotionWrapper::Refresh() {
    if (!_newOffersRequest->CanSend()) return;
    const bool isAnyExpired = GetPromotions().Any([now = Now()](const auto& offer) {
        return offer->TypeId == PromotionOfferTypeId::BankPackages && offer->StateId < PromotionOfferStateId::Closed &&
               offer->ValidTill && *offer->ValidTill < now;
    });
    // There is no special request for new offers. But each answer of the server contains all changes of the player's
    // state, and so also new offers. So send a harmless request: with the code `None`, it completes no quest.
    if (isAnyExpired)
        _newOffersRequest->Send(
            New<TryCompleteQuestCmd>(QuestCompletionByClientCode::None)->SwitchNotifierToSyncMode());
}

/// Adds the ids of the offer's texts and images to these lists if the client doesn't have them yet.
static void AddMissingContent(const PromotionOfferInterfaceSettings& settings, List<int32_t>& texts,
                              List<int32_t>& images) {
    const auto& content = *AppModel::Promotions().Content;
    for (const auto& id : {settings.TitleId, settings.CtaId})  // title and call to action
        if (id && content.GetLocalization(*id).IsNull()) texts.Add(*id);
    for (const auto& id : {settings.ImageId, settings.IconId})
        if (id && content.GetBundleName(*id).IsNull()) images.Add(*id);
}

bool UserPromotionWrapper::RefreshContent(bool skipTimeoutCheck) {
    if (String::IsNullOrEmpty(Features()->PromotionOffers->ContentUrl)) return false;
    const DateTime now = Now();
    if (!skipTimeoutCheck && now < _lastContentRequestTime + ContentRequestTimeout) return false;

    auto texts = List<int32_t>::New();
    auto images = List<int32_t>::New();
    for (const auto& offer : GetPromotions())
        if (const auto& settings = offer->InterfaceSettings(); settings && IsShown(*offer))
            AddMissingContent(*settings, texts, images);
    if (texts.Count() + images.Count() == 0) return false;
    auto locale = Owner().GameSettings().SettingsLocalName();
    if (locale.IsNull()) locale = AppModel::Settings().GameServer()->Credentials()->Locale;
    _lastContentRequestTime = now;
    // Notify the screens even if the texts and images can't be loaded, so that the offers are shown without them.
    New<GetPromoContentCmd>(locale, texts, images)->IfOver([changed = OnChanged] { changed.Enqueue(); })->Execute();
    return true;
}

}
