"""The hero's equipment and bonuses, the generals and the dragon."""
