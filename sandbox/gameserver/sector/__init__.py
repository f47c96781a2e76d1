"""The player's base: buildings, technologies and resources."""
