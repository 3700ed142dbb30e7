using System.Numerics;
using Corvane.Desktop;
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;
using Corvane.Play;
using Corvane.Play.Fights;

namespace Corvane.Soak.Fights;

/// <summary>
/// Takes pictures at random moments out of fights of six all over the town, and writes beside them whom the next blow would have hit and
/// who struck next: whoever looks at a picture for a second should say the same.
/// </summary>
internal sealed class FightPictures : IDisposable
{
    private const double FrameSeconds = 1.0 / 60.0;

    /// <summary>Somebody whom he has met so few seconds ago still has the fist in his face.</summary>
    private const double JustMet = 0.4;

    /// <summary>So many frames before a picture are drawn too: sparks and rings appear only in what is drawn, and those of a second ago have to be over.</summary>
    private const int DrawnBefore = 66;
    private const int Opponents = 6, MostTries = 4, HighestLevel = 22;

    private static readonly string[] s_places =
    [
        "CORNER_HERITAGE_PADEPOKAN", "CORNER_HERITAGE_ATAP", "CORNER_BORDERLINE_LAYAR", "CORNER_BORDERLINE_PUJASERA", "CORNER_BORDERLINE_NEON", "CORNER_CROWN_BASKET",
        "CORNER_CROWN_PANDANG", "CORNER_CROWN_PANGGUNG", "CORNER_STRAYS_PABRIK", "CORNER_STRAYS_DEPO", "CORNER_STRAYS_STASIUN", "FRONT_SCHOOL_PARK", "warung", "kambing",
    ];

    private static readonly StatType[] s_stats = [StatType.Vitality, StatType.Strength, StatType.Defense];

    private readonly OpenGame _game = new(picturesASecond: 60, seed: 7);
    private readonly GameWindow _window;
    private readonly Chance _chance;

    private readonly string[] _where;
    private readonly string? _who;

    private FightPictures(ulong seed, string? where, string? who)
    {
        (_chance, _where, _who) = (new Chance(seed), where == null ? s_places : [where], who);
        _window = new GameWindow(_game.Host, null);
    }

    /// <param name="where">The only place, if not all.</param>
    /// <param name="who">Whom he fights there, if not six of his level.</param>
    public static int Run(string folder, string truth, int count, ulong seed, string? where = null, string? who = null)
    {
        Directory.CreateDirectory(folder);
        using var lines = new StreamWriter(truth);
        using var pictures = new FightPictures(seed, where, who);
        pictures._game.InTheStreet();
        for (int i = 1; i <= count; i++)
        {
            // He only grows.
            int level = 1 + (i - 1) * HighestLevel / count;
            string line = $"{i:00}: {pictures.Take(level, Path.Combine(folder, $"{i:00}.png"))}";
            lines.WriteLine(line);
            lines.Flush();
            Console.WriteLine(line);
        }

        return 0;
    }

    public void Dispose()
    {
        _window.Dispose();
        _game.Dispose();
    }

    private string Take(int level, string file)
    {
        for (int i = 0; i < MostTries; i++)
        {
            if (TryTake(level, file) is { } told)
            {
                return told;
            }
        }

        return "no fight lasted so long";
    }

    /// <returns>What the picture should tell; nothing if the fight was over before.</returns>
    private string? TryTake(int level, string file)
    {
        float hour = _chance.Between(3f, 24f), moment = _chance.Between(2.5f, 22f);
        string place = _chance.Pick(_where);
        PlayManner manner = _chance.Happens(0.5f) ? PlayManner.Careful : PlayManner.Clumsy;
        _game.Service<TimeManager>().SetTimeAndDay(hour, 2);
        Visitor.Stand(_game.Host, Visitor.SetOut(_game.Host, place, default, _chance.Between(0f, 360f)));
        _game.Seconds(0.2);
        _game.Until(() => !_game.Registry.IsLoading);
        Visitor.Stand(_game.Host, Visitor.Find(_game.Host, place, default, _chance.Between(0f, 360f)));
        _game.Seconds(2.0);

        PlayerManager player = _game.Host.World.Find<PlayerManager>()!;
        PlayerStats stats = player.Get<PlayerStats>()!;
        Grow(stats, level);
        EnemyAIManager field = _game.Host.World.Find<EnemyAIManager>()!;
        EnemySpawner spawner = _game.Service<EnemySpawner>();
        spawner.Challenge(_who ?? FightField.GroupAt(level, Opponents));
        var hands = new ModelPlayer(_game.Host, manner, new Chance((ulong)_chance.WholeThrough(1, 9999)));
        PlayerCombat combat = player.Get<PlayerCombat>()!;
        (EnemyAI? Enemy, double At) met = (null, 0.0);
        combat.OnHitContactConfirmed += Remember;
        double start = _game.Host.Time.Now;
        int before = DrawnBefore;
        while (before > 0 && field.IsFightOn && !stats.IsDead)
        {
            hands.Steer(player, field);
            _game.Frame();
            if (_game.Host.Time.Now - start >= moment)
            {
                _window.Draw();
                before--;
            }
        }

        string? told = null;
        if (before == 0 && field.Standing > (_who == null ? 1 : 0))
        {
            _window.SavePicture(file);
            // Whom the blow in the picture was for; and whom one more would meet, where that is somebody else.
            EnemyAI? next = combat.Opponent?.Object.GetAbove<EnemyAI>(), hit = met.Enemy.IsAlive() && _game.Host.Time.Now - met.At < JustMet ? met.Enemy : next;
            string other = hit == next ? "" : $" (one more blow would meet {Tell(player, next)})";
            told = $"hits {Tell(player, hit)}{other}; next strikes {Tell(player, field.Next)}; level {level}, {place} at {hour:0.0}, {moment:0.0} s into the fight, {field.Standing} stand";
        }

        combat.OnHitContactConfirmed -= Remember;
        hands.Rest();
        spawner.Dismiss();
        stats.Revive();
        _game.Seconds(3.0);

        // The last fight's signs leave the picture, before the next one's take their places.
        _window.Draw();
        return told;

        void Remember(HitContactData contact) => met = (contact.TargetTransform.Object.GetAbove<EnemyAI>(), _game.Host.Time.Now);
    }

    private static void Grow(PlayerStats player, int level)
    {
        while (player.CurrentLevel < level)
        {
            player.LevelUp(false);
            player.UpgradeStat(s_stats[player.CurrentLevel % s_stats.Length]);
        }

        player.Revive();
    }

    private string Tell(PlayerManager player, EnemyAI? enemy)
    {
        if (enemy == null)
        {
            return "nobody";
        }

        SceneCamera eye = _game.Host.Cameras.Main!;
        Vector3 share = eye.WorldToShare(enemy.Transform.Position + Vector3.UnitY);
        string where = share is { Z: > 0f, X: > 0f and < 1f, Y: > 0f and < 1f } ? $"{share.X * 100f:0} % from the left, {share.Y * 100f:0} % from the bottom" : "outside the picture";
        string when = enemy.SecondsToContact > 0f ? $", strikes in {enemy.SecondsToContact:0.0} s" : "";
        return $"{enemy.characterData?.characterName} ({where}, {Vector3.Distance(enemy.Transform.Position, player.Transform.Position):0.0} m from the player{when}{(enemy.IsKnockedDown ? ", lies" : "")})";
    }
}
