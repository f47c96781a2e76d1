/*
 * Defines the configuration of raid locations and of the stories that link them. A RaidLocation
 * refers to its RaidLocationType by id, and the type's KindId decides how the location is counted.
 * A story holds its steps in order, and RaidWrapper walks through them with GetNextStep(),
 * starting from the last step that the player has completed.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

// A declaration is enough here, because the fields below hold these classes through Ref.
// RaidLocationType.cpp includes the full definitions.
class LocalizedText;
class UserPrize;

// RaidLocation::Type() uses the number to look up the configuration, so renumbering a value would
// connect existing locations with another type. The numbered pairs alternate: AttackingLocation3
// is 11 + 2 * 3 = 17, and DefensiveLocation3 is 18. The names have no effect on behaviour, since
// IsAttacking() and IsFutureLocation() test the KindId.
VANTREL_ENUM(RaidLocationTypeId, int32_t, RaidersCamp = 1, AbandonedBase = 2, RuinsOfMetropolis = 3, MutantsLair = 4,
             TrackingStation = 5, ShipSkeleton = 6, OilDerrick = 7, SecretBunker = 8, RefugeeCamp = 9, Settlement = 10,
             Bunker = 11, Dominion = 12, AttackingLocation1 = 13, DefensiveLocation1 = 14, AttackingLocation2 = 15,
             DefensiveLocation2 = 16, AttackingLocation3 = 17, DefensiveLocation3 = 18, AttackingLocation4 = 19,
             DefensiveLocation4 = 20, AttackingLocation5 = 21, DefensiveLocation5 = 22, AttackingLocation6 = 23,
             DefensiveLocation6 = 24, AttackingLocation7 = 25, DefensiveLocation7 = 26, AttackingLocation8 = 27,
             DefensiveLocation8 = 28, AttackingLocation9 = 29, DefensiveLocation9 = 30, AttackingLocation10 = 31,
             DefensiveLocation10 = 32, AttackingLocation11 = 33, DefensiveLocation11 = 34, AttackingLocation12 = 35,
             DefensiveLocation12 = 36, AttackingLocation13 = 37, DefensiveLocation13 = 38, AttackingLocation14 = 39,
             DefensiveLocation14 = 40, AttackingLocation15 = 41, DefensiveLocation15 = 42, AttackingLocation16 = 43,
             DefensiveLocation16 = 44, AttackingLocation17 = 45, DefensiveLocation17 = 46, AttackingLocation18 = 47,
             DefensiveLocation18 = 48, AttackingLocation19 = 49, DefensiveLocation19 = 50, AttackingLocation20 = 51,
             DefensiveLocation20 = 52, AttackingLocation21 = 53, DefensiveLocation21 = 54, AttackingLocation22 = 55,
             DefensiveLocation22 = 56, AttackingLocation23 = 57, DefensiveLocation23 = 58, AttackingLocation24 = 59,
             DefensiveLocation24 = 60, Defensive5 = 100, Defensive6 = 101, Defensive7 = 102,
             FutureRegularAttacking1 = 500, FutureRegularDefensive1 = 501, FutureRegularAttacking2 = 502,
             FutureRegularDefensive2 = 503, FutureRegularAttacking3 = 504, FutureRegularDefensive3 = 505,
             FutureStoryAttacking1 = 600, FutureStoryDefensive1 = 601, FutureStoryAttacking2 = 602,
             FutureStoryDefensive2 = 603, FutureStoryAttacking3 = 604, FutureStoryDefensive3 = 605,
             FutureStoryAttacking4 = 606, FutureStoryDefensive4 = 607, FutureStoryAttacking5 = 608,
             FutureStoryDefensive5 = 609, FutureStoryAttacking6 = 610, FutureStoryDefensive6 = 611,
             FutureStoryAttacking7 = 612, FutureStoryDefensive7 = 613, FutureStoryAttacking8 = 614,
             FutureStoryDefensive8 = 615, FutureStoryAttacking9 = 616, FutureStoryDefensive9 = 617,
             FutureStoryAttacking10 = 618, FutureStoryDefensive10 = 619, FutureStoryAttacking11 = 620,
             FutureStoryDefensive11 = 621, FutureStoryAttacking12 = 622, FutureStoryDefensive12 = 623,
             FutureStoryAttacking13 = 624, FutureStoryDefensive13 = 625, FutureStoryAttacking14 = 626,
             FutureStoryDefensive14 = 627, FutureStoryAttacking15 = 628, FutureStoryDefensive15 = 629,
             FutureStoryAttacking16 = 630, FutureStoryDefensive16 = 631, FutureStoryAttacking17 = 632,
             FutureStoryDefensive17 = 633, FutureStoryAttacking18 = 634, FutureStoryDefensive18 = 635,
             FutureStoryAttacking19 = 636, FutureStoryDefensive19 = 637, FutureStoryAttacking20 = 638,
             FutureStoryDefensive20 = 639, FutureStoryAttacking21 = 640, FutureStoryDefensive21 = 641)

VANTREL_ENUM(RaidLocationKindId, int32_t, Attacking = 0, Defensive = 1, FutureAttacking = 2, FutureDefensive = 3)

VANTREL_ENUM(RaidLocationStoryId, int32_t, Main = 1, Alien = 2, Predator = 3, Future = 4)

class RaidLocationType : public Object {
    VANTREL_OBJECT(RaidLocationType)
    RaidLocationTypeId Id{};
    Ref<const LocalizedText> Name;
    Ref<const LocalizedText> Description;
    Ref<const LocalizedText> DetailDescription;
    // Combines two independent properties, attacking or defensive and ordinary or future. The two
    // functions below each test one of them. The default value 0 equals Attacking.
    RaidLocationKindId KindId{};
    String PictureUrl;
    int32_t SizeX = 0;
    int32_t SizeY = 0;

    // RaidWrapper::CountActive() compares this with its parameter, so a location is counted in
    // exactly one of the two groups.
    bool IsFutureLocation() const noexcept {
        return KindId == RaidLocationKindId::FutureAttacking || KindId == RaidLocationKindId::FutureDefensive;
    }
    bool IsAttacking() const noexcept {
        return KindId == RaidLocationKindId::Attacking || KindId == RaidLocationKindId::FutureAttacking;
    }
};

// One stage of a story. It names an attacking and a defensive location type, and has a separate
// bonus for each. RaidWrapper recognizes a step on the map by the StoryId and StepId in the
// location's StoryInfo, not by these types.
class RaidLocationStoryTypeStep : public Object {
    VANTREL_OBJECT(RaidLocationStoryTypeStep)
    int32_t StepId = 0;
    int32_t StoryId = 0;
    String PictureUrl;
    Ref<const LocalizedText> Name;
    Ref<const LocalizedText> Intro;
    // A localized text rather than a String like PictureUrl, so the address of the recording can
    // differ between languages.
    Ref<const LocalizedText> IntroVoiceUrl;
    Ref<const LocalizedText> Outro;
    Ref<const LocalizedText> OutroVoiceUrl;
    Ref<const LocalizedText> Description;
    // The default value 0 is not among the values of RaidLocationTypeId, so it names no type.
    RaidLocationTypeId RaidLocationTypeIdAttacking{};
    RaidLocationTypeId RaidLocationTypeIdDefensive{};
    Ref<const UserPrize> AttackingLocationBonus;
    Ref<const UserPrize> DefensiveLocationBonus;
    int32_t RaidLocationLevel = 0;
    // Compared with the player's highest won level plus 1. A player who has won nothing can
    // therefore start a step with a StartLevel of 1. The value of the first step also applies to
    // the story as a whole.
    int32_t StartLevel = 0;
    std::optional<int32_t> StartLevelB;
    int32_t Strength = 0;
};

class RaidLocationStoryType : public Object {
    VANTREL_OBJECT(RaidLocationStoryType)
    int32_t StoryId = 0;  // a value of `RaidLocationStoryId`
    // Must be in ascending order of StepId. GetNextStep() returns the first step with a higher id,
    // and RaidWrapper::GetCurrentStory() regards the story as over when the completed step equals
    // the last one in this list. The list may be null or empty, and such a story never becomes the
    // current one.
    List<Ref<const RaidLocationStoryTypeStep>> Steps;
    List<Ref<const RaidLocationType>> RaidLocationTypes;

    /// Returns the step after `lastStepId`, or null if the story has no further step.
    Ref<const RaidLocationStoryTypeStep> GetNextStep(int32_t lastStepId) const;
};

}
