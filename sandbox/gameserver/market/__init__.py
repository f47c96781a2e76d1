"""The things that the player can buy, and their prices."""
