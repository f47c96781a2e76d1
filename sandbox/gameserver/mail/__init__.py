"""Mail, chat and the support."""
