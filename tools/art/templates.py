"""Formats the templates of the game, see `tools/format`."""
import re

LIMIT = 120
# a string, a bracket or a comma
MARK = re.compile(r'"(?:[^"\\]|\\.)*"|[()\[\]{},]')


def is_long(text):
    return any(len(line) > LIMIT for line in text.split('\n'))


def read_arguments(text, start):
    """Returns the arguments of a call and the position after it. `start` is the position after its opening bracket."""
    arguments, depth = [], 1
    for mark in MARK.finditer(text, start):
        depth += (mark[0] in '([{') - (mark[0] in ')]}')
        if depth == 0 or depth == 1 and mark[0] == ',':
            arguments.append(text[start:mark.start()].strip())
            start = mark.end()
        if depth == 0:
            return arguments, start


# the indentation of an entry in a template with its dash, its key, its tag and the bracket that opens its value
ENTRY = re.compile(r'( *(?:- )?)([^\s{}\["]+: )?(!\S+ )?([{\[])')


def wrap_entry(line):
    """Returns the lines for an entry of a template. An entry that is too long gets one line for each part."""
    entry = ENTRY.match(line)
    if not entry or not is_long(line) and 'children: [' not in line:
        return [line]
    start, key, tag, bracket = entry.groups('')
    parts, end = read_arguments(line, entry.end())
    indent = ' ' * len(start)
    if end < len(line) or not key and (tag or bracket == '['):
        return [line]
    if bracket == '[':
        parts = ['- ' + part for part in parts]
    else:
        parts = [part if re.match(r'[^\s"]+:( |$)|"', part) else part + ':' for part in parts]
    if key:
        lines, indent = [(start + key + tag).rstrip()], indent + '  '
    else:
        lines = wrap_entry(start + parts.pop(0))
    for part in parts:
        lines += wrap_entry(indent + part)
    return lines


def wrap_template(text):
    return '\n'.join(line for entry in text.split('\n') for line in wrap_entry(entry))
