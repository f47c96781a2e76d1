#include "screens/tournaments/RatingItems.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "services/text/FormatHelper.h"

namespace vantrel {

VANTREL_TYPE(RatingItemsBaseContext, Context,
    FIELD(Points), FIELD(Bonus), FIELD(HasEffects), FIELD(PlaceNumber), FIELD(PlaceIndex), FIELD(TrophyItems))
VANTREL_TYPE(RatingItemContext, RatingItemsBaseContext, FIELD(UserNote), METHOD(OnClick))
VANTREL_TYPE(OwnRatingItemContext, RatingItemsBaseContext, FIELD(RatingName))
VANTREL_TYPE(AllianceRatingItemContext, RatingItemsBaseContext, FIELD(AllianceNote), METHOD(OnClick))

/// Returns the text for a place in a ranking. Places from 1000 on have no exact text, but "999+" or "10000+".
static String FormatPlace(int32_t place) {
    if (place <= 0) return "-";
    if (place < 1000) return vantrel::ToString(place);
    return place <= 10'000 ? "999+" : "10000+";
}

/// Shows the place, the points and the reward of one player or alliance in a ranking.
void RatingItemsBaseContext::Set(const UserReadGuard& user, const RatingItemParameters& params) {
    Points.Set(FormatHelper::Amount(params.Points));
    // `Points` can be shortened, for example to "1.2M". Then `Bonus` shows the exact number next to it.
    const auto exactPoints = FormatHelper::Grouped(params.Points, AppModel::GetCurrentCulture());
    Bonus.Set(exactPoints.IsNull() || exactPoints == Points.Value() ? String("") : exactPoints);
    PlaceNumber.Set(FormatPlace(params.Place));
    const bool isAmongBestThree = params.Place >= 1 && params.Place <= 3;
    constexpr int32_t UsualColor = -1;
    PlaceIndex.Set(isAmongBestThree ? params.Place - 1 : UsualColor);
    TrophyItems->Set(
        TrophyDataFactory::Get(user, params.Prize, {.Mode = TrophyMode::Rating, .ValueFormatRequired = true}));
}

void RatingItemContext::Set(const UserReadGuard& user, const RatingItemParameters& params) {
    RatingItemsBaseContext::Set(user, params);
    UserNote->Set(params.EntityId);
}

void OwnRatingItemContext::Set(const UserReadGuard& user, const String& name, const RatingItemParameters& params) {
    RatingItemsBaseContext::Set(user, params);
    RatingName.Set(name);
}

void AllianceRatingItemContext::Set(const UserReadGuard& user, const RatingItemParameters& params) {
    RatingItemsBaseContext::Set(user, params);
    PlaceNumber.Set(vantrel::ToString(params.Place));
    AllianceNote->Set(user, params.EntityId);
    HasEffects.Set(!user.Alliance().Tactics().GetActiveEffects(params.EntityId).IsNullOrEmpty());
}
void AllianceRatingItemContext::OnClick() { AllianceNote->Emblem->OnOpenAllianceInfo(); }

}
