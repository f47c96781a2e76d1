#include "model/map/RaidWrapper.h"

#include "model/config/StaticData.h"
#include "model/map/MapPos.h"
#include "model/map/MapRect.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidLocationType.h"
#include "model/map/UserRaidData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/settings/FeatureSettings.h"

namespace vantrel {

VANTREL_USER_PART(RaidWrapper, RaidData)

template <class T>
static T ValueOf(const Ref<UserRaidData>& data, T UserRaidData::* member) {
    return data ? data.Get()->*member : T();
}

CachedList<RaidLocation, int64_t> RaidWrapper::Locations() const {
    return ValueOf(GameData().RaidData, &UserRaidData::Locations);
}
Ref<UserRaidStoryData> RaidWrapper::StoryData() const { return ValueOf(GameData().RaidData, &UserRaidData::StoryData); }
int32_t RaidWrapper::MaxWonLevel() const { return ValueOf(GameData().RaidData, &UserRaidData::MaxWonLevel); }
int32_t RaidWrapper::FutureMaxWonLevel() const {
    return ValueOf(GameData().RaidData, &UserRaidData::FutureMaxWonLevel);
}
int32_t RaidWrapper::TodayBonusRefreshesCount() const {
    return ValueOf(GameData().RaidData, &UserRaidData::TodayBonusRefreshesCount);
}
int32_t RaidWrapper::TodayFutureBonusRefreshesCount() const {
    return ValueOf(GameData().RaidData, &UserRaidData::TodayFutureBonusRefreshesCount);
}
std::optional<DateTime> RaidWrapper::FutureLastLocationsRefreshTime() const {
    return ValueOf(GameData().RaidData, &UserRaidData::FutureLastLocationsRefreshTime);
}

Ref<RaidLocation> RaidWrapper::Get(int64_t raidLocationId) const {
    const auto locations = Locations();
    return locations ? locations.Get(raidLocationId) : nullptr;
}

/// Beginners get their first locations without a daily limit.
bool RaidWrapper::IsLocationsLimitExceeded() const {
    const auto& data = GameData().RaidData;
    if (!data) return false;
    const int32_t limit = StaticData::Current()->MaxNewLocationsPerRefresh;  // used as the daily limit
    // If the daily limit is 10, it applies to beginners only after they have got 50 locations in total.
    constexpr int32_t BeginnerLimitFactor = 5;
    const int32_t unlimitedForBeginners = BeginnerLimitFactor * limit;
    if (Owner().Experience().IsUserUnderNoviceProtection() && data->StartAddedLocations < unlimitedForBeginners)
        return false;
    const bool wasRefreshedToday = data->LastRefreshTime.Date() == GameData().NormalizationTime.Date();
    const int32_t addedToday = wasRefreshedToday ? data->TodayAddedLocations : 0;
    return addedToday >= limit;
}

/// Returns how many raid locations the player can attack. There are ordinary locations, and locations for players who
/// have the city of the future, a second part of the base. `isFuture` selects which of the two are counted. Locations
/// that belong to a story don't count.
int32_t RaidWrapper::CountActive(bool isFuture) const {
    const auto locations = Locations();
    if (!locations) return 0;
    return locations.Count([&](const auto& location) {
        const auto type = location->Type();
        return !location->Closed && !location->IsStoryLocation() && type && type->IsFutureLocation() == isFuture;
    });
}

/// The server's settings can disable the locations that belong to a story.
List<Ref<RaidLocation>> RaidWrapper::FilterLocations(const MapRectStruct& rect) const {
    const auto locations = Locations();
    if (!locations) return nullptr;
    const bool withStories = Features()->StoryRaidsEnabled;
    return locations.Where([&](const auto& location) {
        return location->MapPos && rect.Contains(*location->MapPos) && (withStories || !location->IsStoryLocation());
    });
}

int32_t RaidWrapper::GetCompletedStep(int32_t storyId) const {
    const auto data = StoryData();
    const auto story = data && data->StoryInfoById ? data->StoryInfoById.GetValueOrDefault(storyId) : nullptr;
    return story ? story->CompletedStep : 0;
}

/// Returns true if one of the player's raid locations belongs to this step of the story. If `step` is null, returns
/// true if one belongs to any step of the story.
static bool IsOnMap(const CachedList<RaidLocation, int64_t>& locations, const RaidLocationStoryType& story,
                    const Ref<const RaidLocationStoryTypeStep>& step) {
    return locations && locations.Any([&](const auto& location) {
        const auto& info = location->StoryInfo;
        return info && info->StoryId == story.StoryId && (!step || info->StepId == step->StepId);
    });
}

Ref<const RaidLocationStoryType> RaidWrapper::GetCurrentStory(const StoryFilter& filter) const {
    const auto configuration = StaticData::Current();
    if (!GameData().RaidData || !configuration->RaidLocationStoryTypes) return nullptr;
    const auto locations = Locations();
    // If the `StartLevel` of a step is 8, the player must have won against a raid location of level 7 or higher.
    const int32_t nextLevel = MaxWonLevel() + 1;
    return configuration->RaidLocationStoryTypes.FirstOrDefault([&](const auto& story) {
        if (filter && !filter(*story)) return false;
        if (story->Steps.IsNullOrEmpty() || nextLevel < story->Steps.First()->StartLevel) return false;
        const int32_t completedStep = GetCompletedStep(story->StoryId);
        const bool isStoryOver = completedStep == story->Steps.Last()->StepId;
        if (isStoryOver) return false;
        const auto nextStep = story->GetNextStep(completedStep);
        if (nextStep && nextLevel < nextStep->StartLevel) return false;
        return !IsOnMap(locations, *story, nextStep);
    });
}

}
