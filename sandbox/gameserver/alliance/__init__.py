"""The alliances: members, money, missions, joint attacks, cities, towers and wars."""
