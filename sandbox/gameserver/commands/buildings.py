"""Buying and finishing buildings."""
