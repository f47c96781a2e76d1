"""The world map: mines, raid locations, and what the player has outside of the base."""
