"""What the player can buy, and what it costs."""
