"""What tests can ask of the server and change about it. README.md lists the addresses."""
