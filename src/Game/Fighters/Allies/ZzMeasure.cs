
/*
 * Appends a text line to the file named by the COVER environment variable, telling how a character
 * stands between or beside player and camera; without that variable, calls return at once.
 */
using System.Numerics; using Corvane.Engine; using Corvane.Engine.Cameras; using Corvane.Game.Player;
namespace Corvane.Game.Fighters.Allies;
internal static class ZzMeasure
{
    private static readonly string? File_ = Environment.GetEnvironmentVariable("COVER");
    private static readonly Dictionary<object, double> Next = [];
    public static void Look(Component who, string kind, PlayerManager? player)
    {
        if (File_ == null || player == null || who.Host.Cameras.Main is not { View: var view } || who.Host.Services.Resolve<Core.GameManager>()!.IsInteractionLocked) return;
        // The second is booked before the distance test, so a caller who is too far off also waits
        // it out.
        double now = who.Time.Now; if (Next.TryGetValue(who, out double n) && now < n) return; Next[who] = now + 1;
        Vector3 p = player.Transform.Position, e = view.Position, o = who.Transform.Position;
        if (Vector3.Distance(p, o) > 9f || Vector3.Distance(p, e) > 9f) return;
        bool covers = PlacesBeside.Covers(o, e, p), covered = PlacesBeside.Covers(p, e, o);
        Vector3 f = Maths.Normalize(Maths.Level(view.Forward)), r = Vector3.Cross(Vector3.UnitY, f); float d = Vector3.Dot(o - e, f), a = Vector3.Dot(o - e, r), dp = Vector3.Dot(p - e, f);
        // Testing d first keeps the division from zero. With the player 5 m deep, he counts from
        // 0.2 to 3.5 m, within 45 degrees of straight ahead.
        bool big = d > 0.2f && d < 0.7f * dp && MathF.Abs(a) / d < 1.0f;
        File.AppendAllText(File_, $"{kind} {who.Object.Name} {(covers ? 1 : 0)} {(covered ? 1 : 0)} {(big ? 1 : 0)} {player.Speed:0.0} right {Vector3.Dot(o - p, r):0.0} ahead {Vector3.Dot(o - p, f):0.0}\n");
    }
}
