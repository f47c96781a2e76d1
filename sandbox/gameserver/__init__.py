"""A game server for one player, on loopback, to run and test the client without the real one."""

# Some modules have moved into folders. Programs outside this repository still import them by their old names, for
# example `gameserver.economy`. The folder `old_names` has a module for each old name, so Python must search this folder
# too.
__path__.append(f"{__path__[0]}/old_names")
