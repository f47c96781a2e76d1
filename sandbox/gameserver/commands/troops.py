"""Training troops."""
