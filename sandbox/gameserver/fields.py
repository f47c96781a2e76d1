"""Records whose members have a readable name here and a short name in JSON.

A record keeps the JSON object itself, a plain dict, and reads and writes its members there. So the server can write a
state of several megabytes without converting it first.

    class UserAccount(Record):
        Level = Int("l")
        Resources = Part("r", Resources)

A record has three forms. The client sends and gets the wire form. The world file and the control endpoints use the
readable form: full names, dates as text, enumerations by name. The attributes of a record are for the server's code:
dates are milliseconds since 1970, enumerations are numbers, and flags are booleans.
"""

from __future__ import annotations

import json
import re
from enum import IntEnum
from functools import cached_property
from typing import Any, Callable, Iterable, Iterator

from .times import date_from_text, date_to_text, ticks_from_text


RECORDS: dict[str, type[Record]] = {}
RELATIVE_DATE = re.compile(r"(now|today)([+-]\w+)?")


class WireError(Exception):
    """Raised if JSON doesn't fit its record. The message names the member."""


# The path to a value in the content: the names of members and the indices in lists.
Keys = tuple[str | int, ...]
# The path to a wrong value, and a sentence that explains the mistake.
Mistake = tuple[Keys, str]


class ContentError(ValueError):
    """Raised if a readable form doesn't fit its record."""

    def __init__(self, *mistakes: Mistake) -> None:
        super().__init__("; ".join(f"{'.'.join(map(str, keys))}: {text}" for keys, text in mistakes))
        self.mistakes = mistakes


class Field:
    """A field of a record. This base class doesn't convert or check the value."""

    kinds: tuple[type, ...] = ()

    def __init__(self, wire: str) -> None:
        self.wire = wire
        self.name = wire

    def __set_name__(self, owner: type, name: str) -> None:
        self.name = name

    def __get__(self, record: Record | None, owner: type | None = None) -> Any:
        if record is None:
            return self
        value = record.data.get(self.wire)
        return None if value is None else self.from_wire(value)

    def __set__(self, record: Record, value: Any) -> None:
        if value is None:
            record.data.pop(self.wire, None)
        else:
            record.data[self.wire] = self.to_wire(value)

    def from_wire(self, value: Any) -> Any:
        return value

    def to_wire(self, value: Any) -> Any:
        return value

    def check(self, value: Any, path: str) -> None:
        """Raises WireError if this member can't have the value `value` in JSON. `path` names the member in the
        error."""
        if self.kinds and (type(value) not in self.kinds):
            raise WireError(f"{path}: {type(value).__name__} {str(value)[:40]!r} "
                            f"where {type(self).__name__} is due")

    def parse(self, value: Any, now: int) -> Any:
        """Converts a value from the readable form of the world file to the wire form, which is the JSON for the client.
        For example, a date such as "now+6h" becomes a number of milliseconds. `now` is the present time."""
        # A field without a type can hold anything, even an object with dates in it. So with_dates() searches the whole
        # value.
        if type(self) is Field:
            return with_dates(value, now)
        if self.kinds and type(value) not in self.kinds:
            raise wrong_value(value, KIND_NAMES[self.kinds])
        return self.to_wire(value)

    def describe(self, value: Any) -> Any:
        """Converts a value from the wire form to the readable form."""
        return self.from_wire(value)


KIND_NAMES: dict[tuple[type, ...], str] = {(int,): "a whole number", (int, float): "a number", (str,): "a text"}


class Number(Field):
    """A number. If the JSON lacks it, it is 0 as in the client, or None if it is `optional`."""

    def __init__(self, wire: str, optional: bool = False) -> None:
        super().__init__(wire)
        self.optional = optional

    def __get__(self, record: Record | None, owner: type | None = None) -> Any:
        if record is None:
            return self
        value = record.data.get(self.wire)
        return 0 if value is None and not self.optional else value


class Int(Number):
    kinds = (int,)


class Long(Int):
    """A 64-bit number. In JSON it looks like an Int."""


class Double(Number):
    kinds = (int, float)


class String(Field):
    kinds = (str,)


class Flag(Field):
    """A boolean. In JSON it is 1 or 0."""

    def from_wire(self, value: Any) -> bool:
        return value != 0

    def to_wire(self, value: Any) -> int:
        return 1 if value else 0

    def check(self, value: Any, path: str) -> None:
        """Raises WireError unless the value is 0 or 1."""
        if type(value) is not int or value not in (0, 1):
            raise WireError(f"{path}: {value!r} where 0 or 1 is due")

    def parse(self, value: Any, now: int) -> int:
        if value not in (True, False):
            raise wrong_value(value, "true or false")
        return self.to_wire(value)


class Date(Field):
    """A date, in milliseconds since 1970."""

    kinds = (int,)

    def parse(self, value: Any, now: int) -> int:
        try:
            return date_from_text(value, now)
        except (AttributeError, KeyError, ValueError):
            raise wrong_value(value, 'a date such as "now+6h", "today+1d" or "2026-03-01T12:00:00Z"') from None

    def describe(self, value: Any) -> Any:
        return date_to_text(value)


class Span(Field):
    """A duration, in ticks of 100 ns."""

    kinds = (int,)

    def parse(self, value: Any, now: int) -> int:
        try:
            return ticks_from_text(value)
        except (AttributeError, KeyError, ValueError):
            raise wrong_value(value, 'a duration such as "2h30m"') from None


class Enum(Field):
    """An enumeration: a number in JSON, and a name in the readable form."""

    kinds = (int,)

    def __init__(self, wire: str, names: type[IntEnum]) -> None:
        super().__init__(wire)
        self.names = names

    def to_wire(self, value: Any) -> int:
        return int(value)

    def parse(self, value: Any, now: int) -> int:
        return enum_value(self.names, value)

    def describe(self, value: Any) -> Any:
        return enum_name(self.names, value)


class Part(Field):
    """A record inside the record. Its type is given as text, because members are often named like their type, and
    because records can contain each other."""

    def __init__(self, wire: str, record: str) -> None:
        """Creates the member. `record` is the name of the record's type."""
        super().__init__(wire)
        self._record = record

    @cached_property
    def record(self) -> type[Record]:
        # The record's type may be defined after this field, so it is looked up only when it is needed.
        return RECORDS[self._record]

    def from_wire(self, value: Any) -> Record:
        return self.record(value)

    def to_wire(self, value: Any) -> Any:
        return value.data if isinstance(value, Record) else value

    def check(self, value: Any, path: str) -> None:
        self.record.check(value, path)

    def parse(self, value: Any, now: int) -> Any:
        return self.record.parse(value, now).data

    def describe(self, value: Any) -> Any:
        return self.record(value).describe()


class List(Field):
    """A list of records, or of plain values if `item` is a field."""

    def __init__(self, wire: str, item: Field | str) -> None:
        super().__init__(wire)
        self.item = item if isinstance(item, Field) else Part("", item)

    def __set_name__(self, owner: type, name: str) -> None:
        super().__set_name__(owner, name)
        self.item.__set_name__(owner, name)

    def __get__(self, record: Record | None, owner: type | None = None) -> Any:
        return self if record is None else Items(record.data, self)

    def from_wire(self, value: Any) -> Any:
        return Items({self.wire: value}, self)

    def to_wire(self, value: Any) -> Any:
        return [self.item.to_wire(item) for item in value]

    def check(self, value: Any, path: str) -> None:
        if not isinstance(value, list):
            raise WireError(f"{path}: {type(value).__name__} where a list is due")
        for index, item in enumerate(value):
            self.item.check(item, f"{path}[{index}]")

    def parse(self, value: Any, now: int) -> Any:
        """Converts a list from the readable form to the wire form. The readable form can also be a table with a list
        for each member, see `rows_of_columns`."""
        if isinstance(value, dict):
            value = rows_of_columns(value)
        if not isinstance(value, list):
            raise wrong_value(value, "a list")
        return parse_each(enumerate(value), lambda index, item: self.item.parse(item, now))

    def describe(self, value: Any) -> Any:
        return [self.item.describe(item) for item in value]


class Map(Field):
    """A dictionary. Its keys are numbers, which JSON writes in quotes, unless `keys` is `str`."""

    def __init__(self, wire: str, value: Field | str, keys: type = int) -> None:
        super().__init__(wire)
        self.value = value if isinstance(value, Field) else Part("", value)
        self.keys = keys

    def __set_name__(self, owner: type, name: str) -> None:
        super().__set_name__(owner, name)
        self.value.__set_name__(owner, name)

    def __get__(self, record: Record | None, owner: type | None = None) -> Any:
        return self if record is None else Entries(record.data, self)

    def from_wire(self, value: Any) -> Any:
        return Entries({self.wire: value}, self)

    def to_wire(self, value: Any) -> Any:
        return {str(int(key)) if self.keys is not str else key: self.value.to_wire(item)
                for key, item in value.items()}

    def check(self, value: Any, path: str) -> None:
        """Raises WireError unless the value is a dictionary with keys and values of the right types."""
        if not isinstance(value, dict):
            raise WireError(f"{path}: {type(value).__name__} where a dictionary is due")
        for key, item in value.items():
            if self.keys is not str and not key.lstrip("-").isdigit():
                raise WireError(f"{path}: the key {key!r} is no number")
            self.value.check(item, f"{path}[{key}]")

    def parse(self, value: Any, now: int) -> Any:
        if not isinstance(value, dict):
            raise wrong_value(value, "an object")
        return dict(parse_each(value.items(), lambda key, item: (self._key(key), self.value.parse(item, now))))

    def _key(self, key: str) -> str:
        if issubclass(self.keys, IntEnum):
            return str(enum_value(self.keys, key))
        if self.keys is int and not key.lstrip("-").isdigit():
            raise wrong_value(key, "a number")
        return key

    def describe(self, value: Any) -> Any:
        named = issubclass(self.keys, IntEnum)
        return {enum_name(self.keys, int(key)) if named else key: self.value.describe(item)
                for key, item in value.items()}


class Items:
    """The list of a record. If the JSON lacks the list, append() creates it."""

    def __init__(self, data: dict, field: List) -> None:
        self._data = data
        self._field = field

    @property
    def raw(self) -> list:
        held = self._data.get(self._field.wire)
        return [] if held is None else held

    def __iter__(self) -> Iterator[Any]:
        return iter([self._field.item.from_wire(item) for item in self.raw])

    def __len__(self) -> int:
        return len(self.raw)

    def __contains__(self, item: Any) -> bool:
        return self._field.item.to_wire(item) in self.raw

    def __getitem__(self, index: int) -> Any:
        return self._field.item.from_wire(self.raw[index])

    def append(self, item: Any) -> None:
        self._data.setdefault(self._field.wire, []).append(self._field.item.to_wire(item))

    def remove(self, item: Any) -> None:
        """Removes a record or a plain value from the list. If the list has several equal records, only the given one is
        removed."""
        wire_value = self._field.item.to_wire(item)
        for index, each in enumerate(self.raw):
            if each is wire_value or (not isinstance(each, dict) and each == wire_value):
                del self.raw[index]
                return
        raise ValueError(f"{self._field.name} does not hold {wire_value!r}")

    def find(self, **wanted: Any) -> Any:
        """Returns the first record whose members have the wanted values, or None."""
        for record in self:
            if all(getattr(record, name) == value for name, value in wanted.items()):
                return record
        return None


class Entries:
    """The dictionary of a record. Its keys are numbers or text."""

    def __init__(self, data: dict, field: Map) -> None:
        self._data = data
        self._field = field

    @property
    def raw(self) -> dict:
        held = self._data.get(self._field.wire)
        return {} if held is None else held

    def _wire_key(self, key: Any) -> str:
        return key if isinstance(key, str) else str(int(key))

    def get(self, key: Any, default: Any = None) -> Any:
        value = None if key is None else self.raw.get(self._wire_key(key))
        return default if value is None else self._field.value.from_wire(value)

    def __setitem__(self, key: Any, value: Any) -> None:
        entries = self._data.setdefault(self._field.wire, {})
        entries[self._wire_key(key)] = self._field.value.to_wire(value)

    def __delitem__(self, key: Any) -> None:
        del self.raw[self._wire_key(key)]

    def __contains__(self, key: Any) -> bool:
        return key is not None and self._wire_key(key) in self.raw

    def __len__(self) -> int:
        return len(self.raw)

    def items(self) -> list[tuple[Any, Any]]:
        keys = self._field.keys
        return [(key if keys is str else int(key), self._field.value.from_wire(value))
                for key, value in self.raw.items()]

    def values(self) -> list[Any]:
        return [value for _, value in self.items()]


class RecordType(type):
    """Makes the assignment of an unknown member of a record an error. Without `__slots__`, Python would accept a
    misspelled name and the value would never be saved."""

    def __new__(cls, name: str, bases: tuple[type, ...], members: dict[str, Any]) -> RecordType:
        """Creates a type of record whose instances have no members but the defined ones."""
        members.setdefault("__slots__", ())
        return super().__new__(cls, name, bases, members)


class Record(metaclass=RecordType):
    """A record, which reads and writes the dict `data` in wire form. Two records with the same dict share their
    values."""

    __slots__ = ("data",)
    # Records of this type are refused if one of these fields is missing. `always` has the names of numbers, which the
    # client sends even if they are 0. `needed` has the names of all other required fields.
    always: tuple[str, ...] = ()
    needed: tuple[str, ...] = ()
    fields: dict[str, Field] = {}
    by_wire: dict[str, Field] = {}

    def __init_subclass__(cls) -> None:
        """Registers a new type of record, and collects its members, including those of its base class. Raises TypeError
        if a name is used twice."""
        if RECORDS.setdefault(cls.__name__, cls) is not cls:
            raise TypeError(f"two records are called {cls.__name__}")
        cls.fields = dict(cls.fields)
        cls.fields.update((name, field) for name, field in vars(cls).items()
                          if isinstance(field, Field))
        cls.by_wire = {}
        for field in cls.fields.values():
            if field.wire in cls.by_wire:
                raise TypeError(f"{cls.__name__}: two members are called {field.wire!r}")
            cls.by_wire[field.wire] = field

    def __init__(self, data: dict | None = None, /, **values: Any) -> None:
        """Creates a record from its JSON object, or a new one. `values` are the values of its members."""
        self.data = {self.fields[name].wire: 0 for name in self.always} if data is None else data
        for name, value in values.items():
            if name not in self.fields:
                raise AttributeError(f"{type(self).__name__} has no member {name}")
            setattr(self, name, value)

    def __eq__(self, other: object) -> bool:
        return isinstance(other, Record) and self.data == other.data

    def __repr__(self) -> str:
        return f"{type(self).__name__}({self.describe()})"

    @classmethod
    def check(cls, value: Any, path: str = "") -> None:
        """Raises WireError if the value isn't a record of this type in wire form. `always` has the numbers that the
        client sends even if they are 0, and `needed` the other required members. `path` names the record in the
        error."""
        path = path or cls.__name__
        if not isinstance(value, dict):
            raise WireError(f"{path}: {type(value).__name__} where {cls.__name__} is due")
        for name, member in value.items():
            field = cls.by_wire.get(name)
            if field is None:
                if type(member) in (bool, int, float) and member == 0:
                    continue  # The client sends every number, even if it is 0. So an unknown number may be 0.
                raise WireError(f"{path}: {cls.__name__} has no member {name!r}")
            if member is None:
                raise WireError(f"{path}.{field.name}: null members are to be left out")
            field.check(member, f"{path}.{field.name}")
        for name in cls.always:
            if cls.fields[name].wire not in value:
                raise WireError(f"{path}.{name}: is missing, but plain values are always sent")
        for name in cls.needed:
            if cls.fields[name].wire not in value:
                raise WireError(f"{path}.{name}: is missing")

    @classmethod
    def parse(cls, readable: Any, now: int) -> Any:
        """Creates a record from its readable form, which has full names such as "Level" instead of "l". Raises
        ContentError with all mistakes if `readable` has unknown, wrong or missing members. `now` is the present time,
        from which relative dates such as "now+6h" count."""
        if not isinstance(readable, dict):
            raise wrong_value(readable, "an object")

        def parse_member(name: str, value: Any) -> tuple[str, Any]:
            field = cls.fields.get(name)
            if field is None:
                raise ContentError(((), f"{cls.__name__} has no member of this name."))
            return field.wire, field.parse(value, now)

        record = cls()
        record.data.update(parse_each((item for item in readable.items() if item[1] is not None), parse_member))
        for name in cls.needed:
            if cls.fields[name].wire not in record.data:
                raise ContentError(((), f"{name} is missing."))
        return record

    def describe(self) -> dict:
        """Returns the readable form of the record, with full names such as "Level" instead of "l". If the type of the
        record doesn't define a member, the member keeps its short name."""
        readable = {}
        for name, value in self.data.items():
            field = self.by_wire.get(name)
            if field is None or value is None:
                readable[name] = value
            else:
                readable[field.name] = field.describe(value)
        return readable


def wrong_value(value: Any, expected: str) -> ContentError:
    return ContentError(((), f"This must be {expected}, not {json.dumps(value, ensure_ascii=False)[:60]}."))


def parse_each(values: Iterable[tuple[Any, Any]], parse: Callable[[Any, Any], Any]) -> list[Any]:
    """Converts values with `parse`, which gets the key and the value. Raises one ContentError with the mistakes of all
    values, so that they can be corrected together."""
    parsed: list[Any] = []
    mistakes: list[Mistake] = []
    for key, value in values:
        try:
            parsed.append(parse(key, value))
        except ContentError as error:
            mistakes += [((key, *keys), text) for keys, text in error.mistakes]
    if mistakes:
        raise ContentError(*mistakes)
    return parsed


def with_dates(value: Any, now: int) -> Any:
    """Returns a value in wire form, with relative dates such as "now+6h" replaced by the time in milliseconds."""
    if isinstance(value, dict):
        return {key: with_dates(item, now) for key, item in value.items()}
    if isinstance(value, list):
        return [with_dates(item, now) for item in value]
    if isinstance(value, str) and RELATIVE_DATE.fullmatch(value):
        return date_from_text(value, now)
    return value


def enum_value(names: type[IntEnum], value: Any) -> int:
    """Returns the number of an enumeration's value. The content gives its name or its number. The number can also be a
    text, because keys in JSON are always texts."""
    if type(value) is int:
        return value
    if not isinstance(value, str):
        raise wrong_value(value, f"a name from {names.__name__} or its number")
    if value.lstrip("-").isdigit():
        return int(value)
    if value not in names.__members__:
        raise ContentError(((), f"{names.__name__} has no value {value}."))
    return int(names[value])


def enum_name(names: type[IntEnum], value: int) -> Any:
    return names(value).name if value in names._value2member_map_ else value


def rows_of_columns(columns: dict[str, list]) -> list[dict]:
    """Returns the records of a table that has a list for each member. The world file writes levels this way:
    {"Price.Money": [100, 200], "ConstructionSeconds": [60, 300]} makes two records. If a list contains null, the record
    at this index doesn't have the member."""
    rows: list[dict] = [{} for _ in next(iter(columns.values()), ())]
    for path, values in columns.items():
        if not isinstance(values, list):
            raise ContentError(((path,), "This must be a list with a value for each level."))
        if len(values) != len(rows):
            first = next(iter(columns))
            raise ContentError(((path,), f"This list has {len(values)} values, but {first} has {len(rows)}."))
        *outer_names, name = path.split(".")
        for row, value in zip(rows, values):
            if value is None:
                continue
            for outer_name in outer_names:
                row = row.setdefault(outer_name, {})
            row[name] = value
    return rows
