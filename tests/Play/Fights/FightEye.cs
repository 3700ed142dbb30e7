/*
 * Measures one fight from outside, by comparing what the game shows after each frame with what was
 * noted before. The constructor listens for contacts of the player and his friends; Look, called
 * once after each frame, counts blows, losses and free moments, then lets WatchTouch judge the
 * player's own hits and LookThroughLens the camera. Contacts come in while the frame runs and are
 * kept in fields until the next Look uses them up. Finish turns the sums into shares and stops
 * listening to the player, so each fight needs an eye of its own.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Cameras;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;

namespace Corvane.Play.Fights;

/// <summary>Counts in a fight what a player would complain about.</summary>
internal sealed class FightEye
{
    private const double FreeMoment = 0.2;

    /// <summary>So many pictures are 0.4 s, and so near the middle of the player's back it hides his opponent.</summary>
    private const int Moment = 24;
    private const float BehindBack = 0.035f, Near = 6f;

    /// <summary>So near to each other, and so near in the picture, two are taken for one.</summary>
    private const float Beside = 3f, BodyWidth = 0.05f;

    private readonly HashSet<EnemyAI> _striking = [];
    /// <summary>
    /// Health at the last look. Having an entry here also means that Look already listens to this
    /// enemy.
    /// </summary>
    private readonly Dictionary<EnemyAI, int> _health = [];
    private bool _isStruck;
    private readonly HashSet<Transform> _struckByFriends = [];
    private readonly Host _host;
    private readonly EnemyAIManager _field;
    private readonly PlayerManager _player;
    /// <summary>
    /// A negative _freeSince means that he isn't free at the moment.
    /// </summary>
    private double _freeSince = -1.0, _quietSince, _silence;
    private int _blows, _unseen, _row, _longestRow;
    private float _byFriends, _all;
    /// <summary>
    /// A ring of the last 24 turns, so that their sum is the turn within the last 0.4 s.
    /// </summary>
    private readonly float[] _turns = new float[Moment];
    private float _yaw, _turned, _widest;
    private int _pictures, _near, _covered, _mixed, _astray, _flickers;

    /// <summary>Somebody so near stands in reach, and one sees that another one is so much farther away; who is meant again after less than this many seconds has flickered.</summary>
    private const float InReach = 2f, ClearlyNearer = 0.6f;
    private const double Flicker = 0.5;

    private Transform? _meant, _meantBefore;
    private double _meantSince;

    /// <summary>A body covers whoever stands behind it within this of a line, and two so near stand in each other.</summary>
    private const float HalfBody = 0.4f, Entangled = 0.6f;

    /// <summary>So far from his body a blow is seen not to touch him.</summary>
    private const float SeenGap = 0.08f, HandRadius = 0.06f;

    /// <summary>While both stand still after it, so many pictures show it.</summary>
    private const int SeenFrames = 4;

    private readonly AllyAI[] _friends;
    private int _hidden, _between, _entangled, _landed, _short;
    private FighterBody? _met;
    private HitboxId _metWith;
    private long _metAt;
    private float _gap;

    public FightEye(Host host, EnemyAIManager field, PlayerManager player, AllyAI[] friends)
    {
        (_host, _field, _player, _quietSince, _friends) = (host, field, player, host.Time.Now, friends);
        player.Get<PlayerCombat>()!.OnHitContactConfirmed += Feel;
        foreach (AllyAI friend in friends)
        {
            // The root is kept, because Look compares it with the root of each enemy, whichever
            // part of the body was hit.
            friend.OnHitContactConfirmed += contact => _struckByFriends.Add(contact.TargetTransform.Root);
        }
    }

    public void Look()
    {
        double now = _host.Time.Now;
        bool isQuiet = true;
        foreach (EnemyAI enemy in _field.GetActiveEnemies())
        {
            // Opponents may join later, so each is listened to when first seen. Without this check
            // another handler would be added in every frame.
            if (!_health.ContainsKey(enemy))
            {
                enemy.OnHitContactConfirmed += contact => _isStruck |= contact.TargetTransform == _player.Transform;
            }

            bool isStriking = enemy.SecondsToContact > 0f && !enemy.IsDead;
            isQuiet &= !isStriking;
            // Add is true only in the first frame of a blow, so a long swing counts once; it can
            // count again after the enemy has been seen not striking.
            if (isStriking && _striking.Add(enemy))
            {
                if (enemy.GetCurrentTarget() == _player.Transform)
                {
                    _blows++;
                    _unseen += IsSeen(enemy) ? 0 : 1;
                }
            }
            else if (!isStriking)
            {
                _striking.Remove(enemy);
            }

            // For somebody new the health before is the present one, so he begins with a loss of
            // 0.
            int before = _health.GetValueOrDefault(enemy, enemy.CurrentHealth), lost = before - enemy.CurrentHealth;
            _health[enemy] = enemy.CurrentHealth;
            if (lost > 0)
            {
                _all += lost;
                // The whole loss of this frame goes to the friends if one of them touched this
                // enemy in it, even if the player struck him too.
                _byFriends += _struckByFriends.Contains(enemy.Transform.Root) ? lost : 0f;
            }
        }

        _struckByFriends.Clear();
        FighterBody body = _player.Get<FighterBody>()!;

        // Nobody interrupts a finisher.
        _silence = Math.Max(_silence, now - _quietSince);
        // The silence is measured before its start is moved, so the frame in which a blow begins
        // still counts: quiet since 10 s and struck at at 14 s makes 4 s.
        _quietSince = isQuiet && body.State != FighterState.Paired ? _quietSince : now;
        if (_isStruck)
        {
            // Several contacts within one frame make one step of the row, as _isStruck only says
            // that there was any.
            _longestRow = Math.Max(_longestRow, ++_row);
        }

        // A dodge counts as free although he isn't in control. A free moment keeps the time at
        // which it began.
        _freeSince = !body.IsInControl && body.State != FighterState.Dodging ? -1.0 : _freeSince < 0.0 ? now : _freeSince;
        // He has to be free for 0.2 s without a break to end the row; control that comes back for
        // 0.1 s between two blows leaves them in one row.
        _row = _freeSince >= 0.0 && now - _freeSince >= FreeMoment ? 0 : _row;
        _isStruck = false;
        WatchTouch();
        LookThroughLens();
    }

    public FightRecord Finish(bool isWon, float health, double seconds)
    {
        // The player lives on into the next fight, where this eye would otherwise go on following
        // his hits.
        _player.Get<PlayerCombat>()!.OnHitContactConfirmed -= Feel;
        // The turn per picture times 60 gives degrees per second, which holds for frames of a
        // sixtieth: 30 degrees over 600 pictures are 3 degrees per second.
        return new(isWon, isWon ? health : 0f, seconds, _blows, _unseen, _longestRow, _silence, _all > 0f ? _byFriends / _all : 0f,
            new FightView(_turned / Math.Max(1, _pictures) * 60f, _widest, ShareOf(_covered), ShareOf(_mixed), ShareOf(_astray), _flickers)
            {
                Hidden = (float)_hidden / Math.Max(1, _pictures), Between = ShareOf(_between), Entangled = (float)_entangled / Math.Max(1, _pictures), Short = (float)_short / Math.Max(1, _landed),
            });
    }

    /// <summary>
    /// Shares of the pictures in which an opponent was near; with none at all the result is 0.
    /// </summary>
    private float ShareOf(int pictures) => (float)pictures / Math.Max(1, _near);

    private void Feel(HitContactData contact)
    {
        // Only hands and feet are followed. A new contact takes the place of one still being
        // watched, which then isn't counted among those landed.
        if (contact.TargetTransform.Object.GetAbove<FighterBody>() is { } body && contact.ActiveHitbox is >= HitboxId.RightHand and <= HitboxId.LeftFoot)
        {
            (_met, _metWith, _metAt, _gap) = (body, contact.ActiveHitbox, _host.Time.FrameNumber, float.MaxValue);
        }
    }

    /// <summary>What one sees of a blow that has landed: how near hand or foot comes to the other's body while both stand still.</summary>
    private void WatchTouch()
    {
        if (_met is not { IsDestroyed: false } body)
        {
            return;
        }

        ClipPlayer clips = _player.Get<ClipPlayer>()!;
        foreach (Bone joint in (ReadOnlySpan<Bone>)(_metWith switch
        {
            HitboxId.RightHand => [Bone.RightHand, Bone.RightFingers, Bone.RightLowerArm],
            HitboxId.LeftHand => [Bone.LeftHand, Bone.LeftFingers, Bone.LeftLowerArm],
            HitboxId.RightFoot => [Bone.RightFoot, Bone.RightFoot + 1, Bone.RightLowerLeg],
            _ => [Bone.LeftFoot, Bone.LeftFoot + 1, Bone.LeftLowerLeg],
        }))
        {
            // Keeps the smallest gap of three joints over all the pictures watched, so touching
            // once with any of them is enough.
            _gap = MathF.Min(_gap, body.GapTo(clips.SocketOf(joint).Transform.Position, HandRadius, out _, out _));
        }

        if (_host.Time.FrameNumber - _metAt >= SeenFrames)
        {
            (_met, _landed, _short) = (null, _landed + 1, _short + (_gap > SeenGap ? 1 : 0));
        }
    }

    private void LookThroughLens()
    {
        if (_host.Cameras.Main is not { } eye)
        {
            return;
        }

        // The first picture has nothing to compare with, and while the player moves the view
        // himself the turn isn't the camera's doing; both count as 0.
        float yaw = Maths.Yaw(Maths.Level(eye.View.Forward)), turn = _pictures == 0 || _player.Input.look != Vector2.Zero ? 0f : Maths.DeltaAngle(_yaw, yaw);
        _yaw = yaw;
        _turns[_pictures++ % Moment] = turn;
        _turned += MathF.Abs(turn);
        // The turns keep their signs here: 5 degrees to one side and 5 back add 10 to _turned but
        // nothing to the widest.
        _widest = Math.Max(_widest, MathF.Abs(_turns.Sum()));
        Vector3 here = _player.Transform.Position, lens = eye.View.Position;
        // An opponent 6 or more away is treated as none, so the shares that depend on him leave
        // such pictures out.
        Transform? meant = _player.Combat?.Opponent is { } near && Vector3.Distance(near.Position, here) < Near ? near : null;
        _hidden += _friends.Any(friend => friend is { IsDead: false } && (Stands(friend, lens, here) || (meant != null && Stands(friend, lens, meant.Position)))) ? 1 : 0;
        _entangled += AreEntangled() ? 1 : 0;
        if (meant is { } opponent)
        {
            _between += Standing().Any(other => other.Transform.Root != opponent.Root && Stands(other, here, opponent.Position)) ? 1 : 0;
            Vector3 him = eye.WorldToShare(opponent.Position + Vector3.UnitY), self = eye.WorldToShare(_player.Transform.Position + Vector3.UnitY);
            _near++;
            _astray += IsAstray(opponent) ? 1 : 0;
            FollowMeant(opponent);
            _mixed += IsMixed(eye, opponent, him.X) ? 1 : 0;
            // Covered means behind the lens, too near the edge, or farther away than the player
            // and almost in line with him: with the player at 0.50, an opponent behind him at 0.52
            // is covered and one at 0.54 isn't.
            _covered += him is not { Z: > 0f, X: > 0.04f and < 0.96f } || (him.Z > self.Z && MathF.Abs(him.X - self.X) < BehindBack) ? 1 : 0;
        }
    }

    private IEnumerable<BaseCharacterAI> Standing() =>
        _field.GetActiveEnemies().Where(static enemy => enemy is { IsDead: false, IsKnockedDown: false }).Concat<BaseCharacterAI>(_friends.Where(static friend => !friend.IsDead));

    /// <summary>Whether somebody stands on the way from one place to another.</summary>
    private static bool Stands(BaseCharacterAI who, Vector3 from, Vector3 to)
    {
        Vector3 way = Maths.Level(to - from), his = Maths.Level(who.Transform.Position - from);
        float along = Vector3.Dot(his, Maths.Normalize(way));
        // Both ends are cut off by half a body, so whoever stands at either end isn't in between.
        // On a way of 3, somebody 1.5 along and 0.3 aside is in between, but not somebody 2.7
        // along.
        return along > HalfBody && along < way.Length() - HalfBody && (his - Maths.Normalize(way) * along).Length() < HalfBody;
    }

    private bool AreEntangled()
    {
        // Two who hold each other are meant to.
        Vector3[] places = [.. Standing().Where(static one => one.Body.State != FighterState.Paired).Select(static one => one.Transform.Position), _player.Transform.Position];
        for (int i = 0; i < places.Length; i++)
        {
            // Starting after i compares each pair once and nobody with himself.
            for (int j = i + 1; j < places.Length; j++)
            {
                if (Maths.Level(places[i] - places[j]).Length() < Entangled)
                {
                    return true;
                }
            }
        }

        return false;
    }

    /// <summary>Whether somebody else who stands by can't be told from him in the picture.</summary>
    private bool IsMixed(SceneCamera eye, Transform opponent, float at) => _field.GetActiveEnemies().Any(other => other.Transform.Root != opponent.Root && other is { IsDead: false, IsKnockedDown: false }
        && Vector3.Distance(other.Transform.Position, opponent.Position) < Beside && MathF.Abs(eye.WorldToShare(other.Transform.Position + Vector3.UnitY).X - at) < BodyWidth);

    /// <summary>Whether he means somebody farther away while another one stands right before him.</summary>
    private bool IsAstray(Transform opponent)
    {
        Vector3 here = _player.Transform.Position;
        // The one he means can't pass the test below himself, as his own distance is greater than
        // this. Meant at 2.2, another has to be nearer than 1.6; meant at 5, nearer than 2.
        float farther = Maths.Level(opponent.Position - here).Length() - ClearlyNearer;
        return _field.GetActiveEnemies().Any(other => other is { IsDead: false, IsKnockedDown: false }
            && Maths.Level(other.Transform.Position - here) is var way && way.Length() < MathF.Min(InReach, farther) && Maths.Angle(_player.Transform.Forward, way) < 70f);
    }

    private void FollowMeant(Transform opponent)
    {
        if (opponent != _meant)
        {
            // Counts going from A to B and back to A when B was meant for less than 0.5 s. It has
            // to come before the fields are shifted on, which overwrites whom he meant before.
            _flickers += opponent == _meantBefore && _host.Time.Now - _meantSince < Flicker ? 1 : 0;
            (_meantBefore, _meant, _meantSince) = (_meant, opponent, _host.Time.Now);
        }
    }

    /// <summary>
    /// Without a camera each blow counts as seen.
    /// </summary>
    private bool IsSeen(EnemyAI enemy) => _host.Cameras.Main is not { } eye || eye.WorldToShare(enemy.Transform.Position + Vector3.UnitY) is { Z: > 0f, X: > 0f and < 1f };
}
