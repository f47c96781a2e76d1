/*
 * Checks that ShowHit fires the critical trigger for a hit of 40% of full health but not for one
 * of 20%, whatever the monster's size: 48 of 120 is critical, 24 of 120 isn't.
 */
#include <gtest/gtest.h>

#include "model/heroes/Hit.h"
#include "screens/dragon/DragonBattleContext.h"

namespace vantrel {
namespace {

TEST(DragonBattleTest, CriticalHitsAreKnownAlsoWithLargerMonsters) {
    const struct {
        double Damage, FullHealth;
        bool IsCritical;
    } cases[] = {{20, 100, false}, {40, 100, true},  {24, 120, false},
                 {48, 120, true},  {28, 140, false}, {56, 140, true}};
    for (const auto& [damage, fullHealth, isCritical] : cases) {
        const auto monster = New<DragonInfoAnimationContext>();
        bool isShown = false;
        // The subscription has to come before ShowHit, or the change would go unnoticed.
        monster->CriticalTrigger.OnChange.Subscribe([&] { isShown = true; });
        const auto hit = New<Hit>();
        hit->Damage = damage;
        monster->ShowHit(fullHealth, fullHealth, *hit);
        EXPECT_EQ(isShown, isCritical) << damage << " of " << fullHealth;
    }
}

}
}
