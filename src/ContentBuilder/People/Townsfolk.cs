/*
 * Turns a number into a whole person. The public makers hand a seed, an id and perhaps a job to
 * the private Make, which settles sex, age and build, then skin and face, then clothes, hair, pose
 * and glasses, choosing from what the cast lists. Nearly all choices draw from one random stream,
 * so the order and number of draws are part of the result: one draw more or less changes what
 * comes after it. The same seed with the same cast gives the same person again.
 */
using System.Globalization;
using Corvane.Engine;

namespace Corvane.ContentBuilder.People;

/// <summary>Makes up people of the town from a seed, by the rules that close cast.txt.</summary>
internal sealed class Townsfolk(CastFile cast)
{
    /// <summary>
    /// Added to the number, so pupil 3 has seed 403 and child 5 has seed 605. Plain seeds have to
    /// stay below 400 and pupils below 200, or two people share a seed and its chances. Both are
    /// even, so an odd number still makes a woman.
    /// </summary>
    private const int FirstPupil = 400, FirstChild = 600;

    /// <summary>
    /// These must match the beginnings of the ids that the public makers put together, since IsOne
    /// goes by nothing else.
    /// </summary>
    private static readonly string[] s_groups = ["townsfolk", "pupil", "kid"];

    /// <summary>What makes a face a child's, on top of everything else.</summary>
    private static readonly (string Slider, float Value)[] s_childFace =
    [
        ("eyes", 1.6f), ("gap", 0.6f), ("wide", 0.4f), ("long", -0.4f), ("chin", -0.4f), ("cheek", 0.3f), ("nose", -0.5f), ("bridge", -0.7f),
        ("tip", -0.5f), ("up", 0.5f), ("mouth", -0.6f), ("brow", -0.3f), ("browup", 0.4f),
    ];

    /// <summary>
    /// Pushed a second time after the free sliders, for grown-ups only.
    /// </summary>
    private static readonly string[] s_tellingSliders = ["jaw", "nose", "brow", "lips", "browangle"];

    /// <summary>
    /// MakeFace spends three draws on each, in this order. A new entry shifts the stream for the
    /// rest of the person; another order hands the same values to other sliders.
    /// </summary>
    private static readonly string[] s_freeSliders =
        ["long", "wide", "jaw", "chin", "cheek", "bone", "nose", "bridge", "tip", "up", "lips", "mouth", "ears", "eyes", "gap", "tilt", "brow", "browup", "browangle", "arch"];

    public Person Make(int seed) => Make(seed, "townsfolk" + seed.ToString("00", CultureInfo.InvariantCulture), null);

    /// <summary>Somebody of the player's own school.</summary>
    public Person MakePupil(int number) => Make(FirstPupil + number, "pupil" + number.ToString(CultureInfo.InvariantCulture), "student");

    /// <summary>Somebody of 5 to 11 years.</summary>
    public Person MakeChild(int number) => Make(FirstChild + number, "kid" + number.ToString(CultureInfo.InvariantCulture), null, true);

    public static bool IsOne(string id) => Array.Exists(s_groups, group => id.StartsWith(group, StringComparison.Ordinal));

    /// <param name="job">His job; nothing leaves it to chance, and his age too.</param>
    private Person Make(int seed, string id, string? job, bool isChild = false)
    {
        var random = new Random(seed * 7919 + 17);
        // Three even chances added up make middling values common and extremes rare. The result
        // lies around 0, between -1.725 and 1.725.
        float Spread() => (float)((random.NextDouble() + random.NextDouble() + random.NextDouble() - 1.5) * 1.15);
        bool Chance(float share) => random.NextDouble() < share;

        bool woman = (seed & 1) == 1;
        double years = random.NextDouble();
        // Next leaves out its upper bound, so a child is 5 to 11. Without a job, 45 in 100 are 18
        // to 30, 40 are 31 to 55 and 15 are 56 to 75.
        int age = isChild ? random.Next(5, 12) : job != null ? 18 : years < 0.45 ? random.Next(18, 31) : years < 0.85 ? random.Next(31, 56) : random.Next(56, 76);
        var person = new Person { Id = id, Name = id, Woman = woman, Age = age };
        person.Height = (woman ? 1.57f : 1.68f) + 0.055f * Spread() * 1.6f - (age > 58 ? 0.05f : 0f);
        person.Heavy = Math.Clamp(0.05f + (age - 18) * 0.006f + 0.32f * Spread() * 1.5f, -0.35f, 1f);
        person.Strong = Math.Clamp(0.2f + 0.3f * Spread(), 0f, 0.8f) * (woman ? 0.5f : 1f);
        // Begins after 60 and reaches 0.6 at 75, the greatest age drawn above; at 70 it is 0.4.
        person.Bent = Math.Clamp((age - 60) / 25f, 0f, 0.6f);
        // The formulas above count from 18 years, so a child's height and weight are worked out
        // anew: about 1.10 m at 5 and 1.40 m at 11, give or take 5 cm. The draws already made stay
        // spent.
        if (isChild)
        {
            person.Height = 0.85f + 0.05f * age + 0.03f * Spread();
            person.Heavy = Math.Clamp(-0.08f + 0.28f * Spread() * 1.5f, -0.35f, 0.7f);
        }

        person.Skin = Pick("skin");
        MakeFace(person);

        // Settled before Dress runs, because Dress reads it to choose between parts for covered
        // and for bare heads. A man costs no draw here.
        bool scarf = woman && Chance(0.42f);
        (string Name, bool Woman, int From, int To, string Clothes)[] jobs = [.. cast.Jobs.Where(one => one.Woman == woman && age >= one.From && age <= one.To && (job == null || one.Name == job))];
        string clothes = jobs.Length > 0 ? jobs[random.Next(jobs.Length)].Clothes : throw new FormatException($"cast.txt has no job for a {(woman ? "woman" : "man")} of {age}.");
        person.Wear = Dress(clothes);
        person.HairColor = age > 52 && Chance(0.8f) ? Pick("grey") : Pick("hair");
        if (scarf)
        {
            person.HairStyle = "none";
            person.Wear.Add(new Garment("headscarf", [Pick("scarf")], new Dictionary<string, string>()));
        }
        else
        {
            // The styles of all fitting rows go into one list, so a style that stands in two rows
            // is twice as likely.
            string[] styles = [.. cast.Heads.Where(head => head.Woman == woman && age >= head.From && age <= head.To).SelectMany(head => head.Styles)];
            person.HairStyle = styles.Length > 0 ? styles[random.Next(styles.Length)] : "crop";
        }

        // The first case that fits wins, so old women stoop like old men. "stoop" stands there
        // twice to come up in 2 of 8 cases.
        string[] poses = isChild ? ["rest", "both", "hips", "hold", "rest2", "belly"]
            : age > 64 ? ["stoop", "stoop", "folded", "behind", "rest2", "belly", "hips", "wrist"]
            : woman ? ["rest", "rest2", "hips", "folded", "elbow", "shy", "lean", "elbow2"]
            : ["rest", "rest2", "pocket", "pocket2", "pockets", "cross", "behind", "belly"];
        person.Pose = poses[random.Next(poses.Length)];
        if (Chance(age > 45 ? 0.42f : isChild ? 0.06f : 0.14f))
        {
            person.Wear.Add(new Garment("glasses", [Color.Parse("2A2226")], Chance(0.5f) ? new Dictionary<string, string> { ["round"] = "" } : new Dictionary<string, string>()));
        }

        // The text of all jobs, pools and heads, not of what was picked: it is the same for
        // everybody and changes even if the edited entry is not one this person uses.
        person.Source = string.Join('\n', cast.Jobs.Select(job => job.Clothes).Concat(cast.Pools.SelectMany(pool => pool.Value)).Concat(cast.Heads.SelectMany(head => head.Styles)));
        return person;

        Color Pick(string pool)
        {
            if (!cast.Pools.TryGetValue(pool, out string[]? colors))
            {
                throw new FormatException($"cast.txt has no pool '{pool}'.");
            }

            return Color.Parse(colors[random.Next(colors.Length)]);
        }

        // Clothes are drawn after the face, so a further draw from the common stream in here would
        // dress people differently; a draw from the second generator would not.
        void MakeFace(Person person)
        {
            string[] shapes = [.. Face.Shapes.Keys];
            person.Face.SetShape(shapes[random.Next(shapes.Length)]);
            foreach (string slider in s_freeSliders)
            {
                person.Face.Add(slider, Math.Clamp((isChild ? 0.6f : 0.95f) * Spread(), -1f, 1f));
            }

            // What one remembers of somebody: a jaw, a nose, brows. By a chance of its own, so that nobody's clothes depend on it.
            var own = new Random(seed * 104729 + 5);
            // Either sign, but never near 0: with 0.55 the size lies between 0.22 and 0.55, so the
            // feature always shows.
            float Strong(float most) => (own.Next(2) * 2 - 1) * most * (0.4f + 0.6f * (float)own.NextDouble());
            foreach (string slider in isChild ? [] : s_tellingSliders)
            {
                person.Face.Add(slider, Strong(0.55f));
            }

            // Stands between the random sliders and the fixed ones: freckles, the childlike values
            // and all that follows are added later and are not touched by it.
            person.Face.Calm();
            person.Face.Add("freckles", own.NextDouble() < (person.Age < 30 ? 0.22 : 0.08) ? 0.8f : 0f);
            float mood = Strong(0.3f);
            foreach ((string slider, float value) in isChild ? s_childFace : [])
            {
                person.Face.Add(slider, value);
            }

            person.Face.Add("fold", random.Next(3));
            // Two of six numbers fall through to Calm, and three for a child, who is never stern.
            person.Face.Look = (random.Next(6)) switch { 0 => Expression.Smiling, 1 => Expression.Laugh with { Open = 0.4f }, 2 when !isChild => Expression.Stern, 3 => Expression.Smirk, _ => Expression.Calm };
            person.Face.Look = person.Face.Look with { Smile = person.Face.Look.Smile + mood, Skew = person.Face.Look.Skew + Strong(0.5f) };
            if (!person.Woman && person.Age > 24)
            {
                person.Face.Add("stubble", Chance(0.35f) ? 0.6f : 0f);
                person.Face.Add("moustache", Chance(person.Age > 40 ? 0.4f : 0.12f) ? 1f : 0f);
                person.Face.Add("goatee", Chance(0.14f) ? 0.9f : 0f);
            }

            // The sign is drawn only if there is a mole at all.
            person.Face.Add("mole", Chance(0.15f) ? (Chance(0.5f) ? 1f : -1f) : 0f);
            person.Face.Add("lipstick", person.Woman && !isChild && Chance(0.3f) ? 0.6f : 0f);
        }

        List<Garment> Dress(string clothes)
        {
            var pieces = new List<string>();
            foreach (string part in clothes.Split('|', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
            {
                string piece = part;
                if (piece.StartsWith("scarf:", StringComparison.Ordinal) || piece.StartsWith("bare:", StringComparison.Ordinal))
                {
                    // One test serves both prefixes: "scarf:" stays if she wears one, and "bare:",
                    // which makes the left side false, stays if not.
                    if (piece.StartsWith("scarf:", StringComparison.Ordinal) != scarf)
                    {
                        continue;
                    }

                    piece = piece[(piece.IndexOf(':') + 1)..].Trim();
                }

                int question = piece.IndexOf('?');
                // A share has to begin with its dot: ".3?tie" keeps the tie in 3 of 10 cases,
                // while "0.3?tie" is not taken for a share. Since the prefix is cut off first,
                // "bare:.3?tie" works too.
                if (question > 0 && piece[0] == '.')
                {
                    if (!Chance(float.Parse(piece[..question], CultureInfo.InvariantCulture)))
                    {
                        continue;
                    }

                    piece = piece[(question + 1)..].Trim();
                }

                pieces.Add(Choose(piece));
            }

            return cast.ReadWear(string.Join(" | ", pieces));
        }

        string Choose(string text)
        {
            // {a,b} takes one of them; $pool one of its colours.
            for (int open = text.IndexOf('{'); open >= 0; open = text.IndexOf('{'))
            {
                int close = text.IndexOf('}', open);
                string[] choices = text[(open + 1)..close].Split(',');
                text = text[..open] + choices[random.Next(choices.Length)] + text[(close + 1)..];
            }

            string[] words = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
            for (int i = 0; i < words.Length; i++)
            {
                // Only a word that begins with $ is replaced; no word is empty here, as the split
                // drops those.
                if (words[i][0] == '$')
                {
                    string pool = words[i][1..];
                    string[] colors = cast.Pools.TryGetValue(pool, out string[]? found) ? found : throw new FormatException($"cast.txt has no pool '{pool}'.");
                    words[i] = colors[random.Next(colors.Length)];
                }
                else if (words[i] == "no=7")
                {
                    words[i] = "no=" + random.Next(2, 40).ToString(CultureInfo.InvariantCulture);
                }
            }

            return string.Join(' ', words);
        }
    }
}
