"""The other players and what they do."""
