"""A game server for one player, on loopback, to run and test the client without the real one."""
