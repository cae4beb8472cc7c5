#!/usr/bin/env python3
"""Shows levels as drawings, and makes levels from drawings.

  tools/level.py show content/levels/*/*.level > drawings.txt
  tools/level.py make drawings.txt              # writes each level in the file
  tools/level.py tidy 08_old_cave.level         # one row or thing per line, easy to read and merge

A drawing names its file, then has the rows of the level from the top and one line for each thing without a letter:

  == content/levels/tutorial/03_gates.level: Gates
  ##########
  #E..*..D.#
  #eeee#####
  lever 4 1 channel=0

Ground: e earth, # stone, o ore, m masonry. A buried treasure gets a line.
"""
import json
import random
import sys
import uuid

GROUND = {'.': 0, 'e': 1, '#': 2, 'm': 4, 'o': 51}
THINGS = {'E': 'entrance', 'D': 'door', 'c': 'coin', 'g': 'gem', '*': 'star', '^': 'thorns', 'i': 'lamp_standing',
          'l': 'lamp_hanging', 'b': 'barrel'}
PLACING = {'si': 0, 'fx': False, 'fy': False, 'rot': 0, 's': 1, 'r': 0}  # not parameters; with their defaults


def compact(value):
    return json.dumps(value, separators=(',', ':'))


def shorten(value):  # a parameter's value: paths and areas as lists of numbers
    try:
        value = json.loads(value)
    except ValueError:
        return value
    if isinstance(value, dict) and 'points' in value:
        return [[p['x'], p['y']] for p in value['points']]
    if isinstance(value, dict) and 'Key' in value:
        return [value['Key']['x'], value['Key']['y'], value['Value']['x'], value['Value']['y']]
    return value


def lengthen(text):
    try:
        value = json.loads(text)
    except ValueError:
        return text
    if not isinstance(value, list):
        return text
    if isinstance(value[0], list):
        return compact({'points': [{'x': x, 'y': y} for x, y in value]})
    x, y, width, height = value
    return compact({'Key': {'x': x, 'y': y}, 'Value': {'x': width, 'y': height}})


def load(path):  # drops what the game's editor writes without need
    def vector(value):
        return [int(n) if n == int(n) else n for n in (value.values() if isinstance(value, dict) else value)]

    level = json.load(open(path))
    level['st']['size'] = vector(level['st']['size'])
    for thing in level['w']['o']:
        thing['c'] = vector(thing['c'])
        for key in [key for key in thing if thing[key] in (PLACING.get(key), {})]:
            del thing[key]
    return level


def save(path, level):
    width = level['st']['size'][0]
    cells = level['w']['t']
    rows = [cells[start:start + width] for start in range(0, len(cells), width)]
    with open(path, 'w') as out:
        out.write('{"st":' + compact(level['st']) + ',\n"w":{"t":[\n')
        out.write(',\n'.join(','.join(map(compact, row)) for row in rows) + '\n],"o":[\n')
        out.write(',\n'.join(map(compact, level['w']['o'])) + '\n]}}\n')


def show(path):
    level = load(path)
    width, height = level['st']['size']
    kinds = {kind: letter for letter, kind in GROUND.items()}
    rows = [[kinds[cell['t']] for cell in level['w']['t'][y * width:(y + 1) * width]] for y in range(height)]
    letters = {thing: letter for letter, thing in THINGS.items()}
    lines = []
    for thing in level['w']['o']:
        x, y = thing['c']
        more = {k: v for k, v in thing.items() if k in PLACING and v != PLACING[k]}
        more |= {k: shorten(v) for k, v in thing.get('p', {}).items()}
        if thing['ii'] in letters and not more and x == int(x) and y == int(y) and rows[y][x] == '.':
            rows[y][x] = letters[thing['ii']]
        else:
            lines.append(' '.join([thing['ii'], str(x), str(y)] + [
                k + '=' + (v if isinstance(v, str) else compact(v)) for k, v in more.items()]))
    print('==', path + ':', level['st']['name'])
    print('\n'.join([''.join(row) for row in reversed(rows)] + lines) + '\n')


def make(path, lines):
    level = load(path)
    old = level['w']['o']
    order = [thing['i'] for thing in old]
    looks = {(i % level['st']['size'][0], i // level['st']['size'][0]): cell['v']
             for i, cell in enumerate(level['w']['t'])}
    rows = [line for line in lines if ' ' not in line][::-1]
    width = len(rows[0])
    chance = random.Random(path)
    cells, things = [], []

    def add(name, x, y, more):
        same = [thing for thing in old if thing['ii'] == name]  # keep ids: collected treasure stays collected
        if same:
            nearest = min(same, key=lambda thing: abs(thing['c'][0] - x) + abs(thing['c'][1] - y))
            old.remove(nearest)
        thing = {'v': 1, 'i': nearest['i'] if same else str(uuid.uuid4()), 'ii': name, 'c': [x, y]}
        thing |= {key: json.loads(value) for key, value in more if key in PLACING}
        if params := {key: lengthen(value) for key, value in more if key not in PLACING}:
            thing['p'] = params
        things.append(thing)

    for y, row in enumerate(rows):
        assert len(row) == width, f'{path}: "{row}" is {len(row)} wide, not {width}'
        cells.extend([{'t': GROUND.get(letter, 0), 'v': looks.get((x, y), chance.randrange(10))}
                      for x, letter in enumerate(row)])
        for x, letter in enumerate(row):
            if letter in THINGS:
                add(THINGS[letter], x, y, [])
            else:
                assert letter in GROUND, f'{path}: "{letter}" means nothing'
    for line in lines:
        if ' ' in line:
            name, x, y, *more = line.split(' ')
            add(name, json.loads(x), json.loads(y), [part.split('=', 1) for part in more])

    # Existing things keep their place in the file, and cells their look, so that a diff shows only real changes.
    things.sort(key=lambda thing: order.index(thing['i']) if thing['i'] in order else len(order))
    level['st']['size'] = [width, len(rows)]
    level['w'] = {'t': cells, 'o': things}
    save(path, level)


def main():
    command, *paths = sys.argv[1:] or ['']
    if command == 'show':
        for path in paths:
            show(path)
    elif command == 'tidy':
        for path in paths:
            save(path, load(path))
    elif command == 'make':
        for drawing in ('\n' + open(paths[0]).read()).split('\n== ')[1:]:
            title, *lines = [line.rstrip() for line in drawing.splitlines()]
            make(title.split(':')[0], [line for line in lines if line])
    else:
        sys.exit(__doc__)


main()
