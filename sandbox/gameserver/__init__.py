"""A game server for one player, on loopback, to run and test the client without the real one."""

# Programs outside this repository import some modules by the names that they had before there were folders.
__path__.append(f"{__path__[0]}/old_names")
