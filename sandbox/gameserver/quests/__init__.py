"""Quests, tournaments, events and their rewards."""
