"""Troops: their strength, their marches and their battles."""
