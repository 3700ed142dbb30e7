namespace Corvane.ContentBuilder.Sound.Music;

/// <summary>Lays chords under the hands of a player: always the position that moves least from the one before.</summary>
internal sealed class Voicing(int low, int high, bool playsFifths)
{
    private int[] _last = [];
    private Chord? _chord;

    public int[] Of(Chord chord)
    {
        if (chord == _chord)
        {
            return _last;
        }

        _chord = chord;
        return _last = playsFifths ? Fifths(chord) : Nearest(chord);
    }

    /// <summary>The lowest octave of a step that a part plays.</summary>
    public int Lowest(int step)
    {
        int pitch = low + ((step - low) % 12 + 12) % 12;
        return pitch;
    }

    /// <summary>Moves a note by octaves until the part can play it.</summary>
    public int Fit(int pitch)
    {
        while (pitch < low)
        {
            pitch += 12;
        }

        while (pitch > high && pitch - 12 >= low)
        {
            pitch -= 12;
        }

        return pitch;
    }

    private int[] Fifths(Chord chord)
    {
        int root = Lowest(chord.Root);
        return root + 12 <= high + 2 ? [root, root + 7, root + 12] : [root, root + 7];
    }

    private int[] Nearest(Chord chord)
    {
        // Five notes are too many for one hand: the fifth goes first.
        int[] tones = chord.Tones.Length > 4 ? [.. chord.Tones.Where(tone => tone != 7)] : chord.Tones;
        int[] steps = [.. tones.Select(tone => (chord.Root + tone) % 12).Order()];
        int[] best = [];
        float least = float.MaxValue;
        for (int first = 0; first < steps.Length; first++)
        {
            for (int start = Lowest(steps[first]); start <= high; start += 12)
            {
                int[] position = new int[steps.Length];
                position[0] = start;
                for (int i = 1; i < steps.Length; i++)
                {
                    int step = steps[(first + i) % steps.Length];
                    position[i] = position[i - 1] + ((step - position[i - 1]) % 12 + 12) % 12;
                }

                float cost = Cost(position);
                if (cost < least)
                {
                    least = cost;
                    best = position;
                }
            }
        }

        return best;
    }

    private float Cost(int[] position)
    {
        float centre = (low + high) / 2f;
        float cost = Math.Abs((float)position.Average() - centre) * 0.35f + Math.Max(0, position[^1] - high) * 10f;
        for (int i = 0; i < position.Length && _last.Length > 0; i++)
        {
            cost += Math.Abs(position[i] - _last[Math.Min(i, _last.Length - 1)]);
        }

        return cost;
    }
}
