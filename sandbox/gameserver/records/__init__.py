"""Every record that travels, with its readable and its wire names."""
