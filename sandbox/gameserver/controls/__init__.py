"""The addresses under /control/, by which tests look at the game and change it. README.md lists them."""
