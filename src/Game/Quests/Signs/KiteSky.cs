using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Player;

namespace Corvane.Game.Quests.Signs;

/// <summary>
/// The kite that hangs on the player's string, as long as somebody beside him tells him when to pull (<see cref="Practice"/>).
/// Alone it sinks until he pulls; with another one in the sky he has to pull while that one is below his own, which cuts it off.
/// </summary>
public sealed class KiteSky : Component
{
    private const float SeenWithinMetres = 24f, HandHeight = 1.25f, LensDegrees = 62f;

    /// <summary>Where the eye stands: behind him, to the side and up, looking so much higher than ahead.</summary>
    private const float Behind = 4.4f, Aside = 0.9f, EyeHeight = 1.1f, LooksUp = 0.3f;

    private const float SinksMetres = 1.5f, RisesMetres = 1.7f, RisesForSeconds = 0.8f;
    private const float ApartMetres = 2.1f, FlightSpeed = 3.4f;

    /// <summary>Whoever is cut off turns his back, and is gone after so long. Then the next comes up.</summary>
    private const float FallsForSeconds = 2.6f, WindSpeed = 7f;

    /// <summary>Out there it waits for its turn, seen from the player's own.</summary>
    private static readonly Vector3 s_waits = new(4.6f, 0.6f, 0f), s_comes = new(8f, -7f, 0f);

    [MustBeSet] public SceneObject? own;

    /// <summary>From his hand to the kite: a metre long, and drawn out.</summary>
    public SceneObject? line;

    /// <summary>Whose string is to be cut; nobody's for whoever only flies.</summary>
    public SceneObject? other;

    /// <summary>What comes up once all those strings are cut.</summary>
    public SceneObject? last;

    [Inject] private IPlayerService _players = null!;

    private readonly List<Practice> _games = [];
    private Practice? _game;
    private Practice? _watched;
    private Vector3 _rest, _otherAt = s_comes;
    private Quaternion _turn, _otherTurn;
    private float _lift;
    private double _looksAt, _cutAt = double.NaN;
    private int _cut;

    /// <summary>How many strings he has cut.</summary>
    public int Cuts { get; private set; }

    /// <summary>Whether the player has the string in his hand.</summary>
    public bool IsFlying => _game is { IsPlaying: true } && _players.PlayerManager is { } player && Vector3.Distance(player.Transform.Position, Transform.Position) < SeenWithinMetres;

    protected override void OnStart()
    {
        (_rest, _turn) = (own!.Transform.LocalPosition, own.Transform.LocalRotation);
        _otherTurn = other?.Transform.LocalRotation ?? Quaternion.Identity;
    }

    protected override void OnDisable() => Watch(null);

    protected override void OnFrame()
    {
        if (_game is not { IsPlaying: true } && Time.Now >= _looksAt)
        {
            if (_game != null && last.IsAlive())
            {
                last.SetActive(true);
                other?.SetActive(false);
            }

            _looksAt = Time.Now + 0.5;
            _games.Clear();
            World.FindAll(_games);
            _game = _games.Find(game => game is { IsPlaying: true, answer: SignAnswer.Use } && Vector3.Distance(game.Transform.Position, Transform.Position) < SeenWithinMetres);
        }

        PlayerManager? player = IsFlying ? _players.PlayerManager : null;
        Watch(player);
        float now = (float)Time.Now, wanted = _game == null ? 0f : _game.SinceAnswer < RisesForSeconds ? RisesMetres : _game.IsCalling && other == null && !_game.IsAnswered ? -SinksMetres : 0f;
        _lift = Maths.MoveToward(_lift, wanted, FlightSpeed * Time.FrameTime);
        own!.Transform.LocalPosition = _rest + new Vector3(MathF.Sin(now * 0.7f) * 0.9f, MathF.Sin(now * 1.1f) * 0.4f + _lift, 0f);
        own.Transform.LocalRotation = _turn * Quaternion.CreateFromAxisAngle(Vector3.UnitZ, MathF.Sin(now * 0.9f) * 0.25f);
        FlyOther(now);
        if (line.IsAlive())
        {
            line.SetActive(player != null);
            if (player != null)
            {
                Vector3 hand = player.Transform.Position + Vector3.UnitY * HandHeight + player.Transform.Right * 0.2f, way = own.Transform.Position - hand;
                line.Transform.Place(hand, Maths.Look(way));
                line.Transform.LocalScale = new Vector3(1f, 1f, way.Length());
            }
        }
    }

    /// <summary>It comes below him, or above him, and back; when it is cut it leaves with the wind.</summary>
    private void FlyOther(float now)
    {
        if (!other.IsAlive())
        {
            return;
        }

        if (_game is { IsCalling: true, IsAnswered: true } && _cut != _game.Signs)
        {
            (_cut, _cutAt) = (_game.Signs, Time.Now);
            Cuts++;
        }

        bool falls = Time.Now - _cutAt < FallsForSeconds;
        if (falls)
        {
            _otherAt += new Vector3(WindSpeed * 0.5f, -WindSpeed * 0.12f, WindSpeed) * Time.FrameTime;
        }
        else if (!double.IsNaN(_cutAt))
        {
            (_otherAt, _cutAt) = (s_comes, double.NaN);
        }
        else
        {
            Vector3 goal = _game is { IsCalling: true } ? new Vector3(0.5f, -ApartMetres, 0f) : _game is { IsTeasing: true } ? new Vector3(0.5f, ApartMetres, 0f) : s_waits;
            _otherAt = Maths.Lerp(_otherAt, goal, FlightSpeed * Time.FrameTime);
        }

        other.Transform.LocalPosition = _rest + _otherAt;
        other.Transform.LocalRotation = _otherTurn * Quaternion.CreateFromAxisAngle(Vector3.UnitZ, falls ? (float)(Time.Now - _cutAt) * 3f : MathF.Sin(now * 1.6f) * 0.3f);
    }

    /// <summary>Whoever flies a kite looks up, and still sees who speaks to him.</summary>
    private void Watch(PlayerManager? player)
    {
        if (player == null)
        {
            _watched?.LookAway();
            _watched = null;
        }
        else if (_watched == null && _game != null)
        {
            _watched = _game;
            Vector3 own = player.Transform.Position, ahead = Maths.Normalize(Maths.Level(Transform.Position - own));
            player.Transform.Rotation = Maths.Turn(Maths.Yaw(ahead));
            Vector3 eye = own - ahead * Behind + Vector3.Cross(ahead, Vector3.UnitY) * Aside + Vector3.UnitY * EyeHeight;
            _watched.LookFrom(eye, eye + ahead + Vector3.UnitY * LooksUp, LensDegrees, 0.8f);
        }
    }
}
